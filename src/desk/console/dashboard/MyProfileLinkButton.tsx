/*
 * Looks up the signed-in account's handle once on mounting and shows a link button when there is
 * one.
 */
import { useEffect, useState } from 'react';
import { fetchMyPlayerAccount } from '../../../backend/players/myAccount';
import { COMMUNITY_HUB_URL } from '../../../config';
import { Button } from '../../../kit/controls/Button';
import { openLink } from '../../../platform/siteLinks';
import { playerPage } from '../../../platform/sitePages';

/** Leads to the signed-in player's page on the community's site, where there is one. */
export function MyProfileLinkButton() {
  const [handle, setHandle] = useState<string | null>(null);

  useEffect(() => {
    // Without a site address there is no page to link to, so the request is skipped.
    if (!COMMUNITY_HUB_URL) return;
    // A missing account and a failed request both leave the handle null, which keeps the button
    // hidden.
    fetchMyPlayerAccount()
      .then((account) => setHandle(account?.handle ?? null))
      .catch(() => {});
  }, []);

  if (!handle) return null;
  return (
    <Button variant="ghost" size="sm" onClick={() => openLink(playerPage(handle))}>
      My profile ↗
    </Button>
  );
}
