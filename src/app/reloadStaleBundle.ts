import { fetchNewBuildId, reloadAs } from '../platform/newBuild';
import { tabTexts } from '../platform/pageStorage';

const CHECKED = 'kvt_vchecked';
/** After this, somebody may be typing. */
const IN_TIME_MS = 2000;

/**
 * Loads the page again when the site has a newer build than the one that just started. Once a tab: a page that comes
 * back old must not reload for ever. An answer that comes late is left to the banner.
 */
export async function reloadStaleBundle(): Promise<void> {
  const began = Date.now();
  try {
    const id = tabTexts.get(CHECKED) === '1' ? null : await fetchNewBuildId();
    if (id && Date.now() - began < IN_TIME_MS && tabTexts.set(CHECKED, '1')) reloadAs(id);
  } catch {
    // The banner of a new version still comes.
  }
}
