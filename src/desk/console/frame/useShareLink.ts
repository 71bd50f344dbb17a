import { useState } from 'react';
import { API_BASE_URL } from '../../../config';
import { copyText } from '../../../platform/copyText';
import { isInApp } from '../../../platform/isInApp';
import { livePage } from '../../../platform/sitePages';

/** Publishes the event's live feed, and shows its link until that is dismissed. */
export function useShareLink(eventId: string, publish: () => Promise<string | null>) {
  const [shared, setShared] = useState<{ link: string; copied: boolean } | null>(null);

  async function share() {
    const link = `${API_BASE_URL}/e/${eventId}`;
    const copying = copyText(link);
    const page = livePage(eventId);
    // Opened now and sent on later: a browser blocks tabs that open after a wait.
    const tab = page && !isInApp ? window.open('', '_blank') : null;
    const published = await publish().catch(() => null);
    if (!published) {
      tab?.close();
      window.alert('Could not publish the live feed — check the connection and try again.');
      return;
    }
    setShared({ link, copied: await copying });
    if (tab) tab.location.href = page;
  }

  return { shared, share, dismiss: () => setShared(null) };
}
