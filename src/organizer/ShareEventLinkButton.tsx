import { Button } from '../kit/controls/Button';
import { promptText } from '../kit/dialogs/promptText';
import { useCopied } from '../kit/hooks/useCopied';
import { signUpPage } from '../platform/sitePages';

/** Hands out the page on which players sign up; nothing where there is no such site. */
export function ShareEventLinkButton({ id, slug }: { id: string; slug: string | null }) {
  const { isCopied, copy } = useCopied();
  const link = signUpPage({ id, slug });
  if (!link) return null;

  async function share() {
    if (!(await copy(link))) promptText('Copy the event link:', link, () => {}, { readOnly: true });
  }

  return (
    <Button
      variant="ghost"
      size="sm"
      title="Copy the event link — share it so players can pre-register"
      onClick={() => void share()}
    >
      {isCopied ? 'Copied ✓' : '⧉ Share'}
    </Button>
  );
}
