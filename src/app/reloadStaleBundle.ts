import { fetchNewBuildId, reloadAs } from '../platform/newBuild';
import { tabTexts } from '../platform/pageStorage';

const CHECKED = 'kvt_vchecked';

/**
 * Loads the page again when the site has a newer build than the one that just started. Once a tab: a page that comes
 * back old must not reload for ever.
 */
export async function reloadStaleBundle(): Promise<void> {
  try {
    const id = tabTexts.get(CHECKED) === '1' ? null : await fetchNewBuildId();
    if (id && tabTexts.set(CHECKED, '1')) reloadAs(id);
  } catch {
    // The banner of a new version still comes.
  }
}
