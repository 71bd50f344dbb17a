/*
 * Shows a picture in a square bordered box and hands Picture the name's initials as the fallback.
 * Both share the same box style, so the layout keeps its size whichever is drawn.
 */
import { Picture } from '../../../kit/layout/Picture';
import { initialsOf } from '../../../shared/initialsOf';

type ServerLogoProps = { url: string | null; name: string; size?: number; title?: string };

/** The logo of a team or community on the server, or its initials. */
export function ServerLogo({ url, name, size = 28, title }: ServerLogoProps) {
  const box = {
    flex: 'none',
    width: size,
    height: size,
    border: '1px solid var(--line)',
    borderRadius: 'var(--radius-sm)',
  };
  // The letters grow with the box but stop shrinking at 10px: size 40 gives 14px, while size 20
  // would give 7 and is raised to 10.
  const initials = (
    <span
      aria-hidden="true"
      title={title}
      style={{
        ...box,
        display: 'inline-flex',
        alignItems: 'center',
        justifyContent: 'center',
        background: 'var(--surface-card)',
        color: 'var(--text-2)',
        font: `700 ${Math.max(10, Math.round(size * 0.36))}px/1 var(--font-display)`,
      }}
    >
      {initialsOf(name).toUpperCase()}
    </span>
  );
  return <Picture src={url} title={title} loading="lazy" style={{ ...box, objectFit: 'cover' }} fallback={initials} />;
}
