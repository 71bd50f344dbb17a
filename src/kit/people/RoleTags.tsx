/*
 * Turns a list of tag slugs into coloured pills. Label, emoji and hue are looked up at each
 * render, and a subscription to the custom tags brings a new render when they change.
 */
import { useSyncExternalStore, type CSSProperties } from 'react';
import { listCustomRoleTags, roleTagInfo, subscribeRoleTags } from './roleTagInfo';

const rowStyle: CSSProperties = { display: 'inline-flex', flexWrap: 'wrap', alignItems: 'center', gap: 6 };

const pillStyle: CSSProperties = {
  display: 'inline-flex',
  alignItems: 'center',
  gap: 5,
  padding: '3px 9px',
  borderRadius: 'var(--radius-pill)',
  font: 'var(--weight-bold) 11px/1.45 var(--font-display)',
  letterSpacing: '0.09em',
  textTransform: 'uppercase',
  whiteSpace: 'nowrap',
};

/** A player's tags as pills, in the order of the player's list. */
export function RoleTags({ tags, className }: { tags?: readonly string[] | null; className?: string }) {
  // The result is ignored: the call is here so that tags arriving late redraw the pills. As a hook
  // it must stay above the early return.
  useSyncExternalStore(subscribeRoleTags, listCustomRoleTags);
  if (!tags?.length) return null;
  return (
    <span className={className} style={rowStyle}>
      {tags.map((slug) => {
        const { label, emoji, hue } = roleTagInfo(slug);
        // One hue makes all three colours: full for the text, 16% for the fill and 40% for the
        // border.
        const colors = {
          color: hue,
          background: `color-mix(in srgb, ${hue} 16%, transparent)`,
          border: `1px solid color-mix(in srgb, ${hue} 40%, transparent)`,
        };
        return (
          <span key={slug} style={{ ...pillStyle, ...colors }}>
            <span aria-hidden="true" style={{ fontSize: '1.05em' }}>
              {emoji}
            </span>
            {label}
          </span>
        );
      })}
    </span>
  );
}
