const PATIENCE_MS = 5000;

/**
 * Loads the page again once its site answers. Without a network the browser's error page would take the place of a page
 * that still works.
 */
export async function reloadPage(reload = () => location.reload()): Promise<void> {
  if (await siteAnswers()) reload();
  else window.alert("Korvanta can't be reached right now, so this page stays as it is. Try again in a moment.");
}

async function siteAnswers(): Promise<boolean> {
  try {
    return (await fetch('/version.json', { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE_MS) })).ok;
  } catch {
    return false;
  }
}
