/*
 * Draws a small button that opens the configured community hub through openPage, and draws nothing
 * at all where COMMUNITY_HUB_URL is empty.
 */
import { COMMUNITY_HUB_URL } from '../../config';
import { openPage } from '../../platform/reloadPage';
import { Button, type ButtonProps } from './Button';

/** Leads back to the community's site, where there is one. */
export function HubButton({ variant = 'secondary' }: Pick<ButtonProps, 'variant'>) {
  if (!COMMUNITY_HUB_URL) return null;
  return (
    <Button
      type="button"
      variant={variant}
      size="sm"
      title="Back to the community hub"
      onClick={() => openPage(COMMUNITY_HUB_URL)}
    >
      🌀 Hub
    </Button>
  );
}
