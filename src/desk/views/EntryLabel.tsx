import type { CSSProperties } from 'react';
import type { EventState } from '../../engine/model/event';
import { findEntry, findTeam, isOutOfEvent } from '../../engine/model/findInEvent';
import { Picture } from '../../kit/layout/Picture';
import { monoDigitsStyle } from '../../kit/style/styleTokens';

type EntryLabelProps = {
  t: EventState;
  id: string | null | undefined;
  /** The numbers that `registrationNumbers` gives. */
  regNo: ReadonlyMap<string, number>;
  strong?: boolean;
  dim?: boolean;
  noLogo?: boolean;
};

/** A logo would lift the name above the words around it. */
const labelStyle: CSSProperties = {
  display: 'inline-flex',
  alignItems: 'center',
  gap: 6,
  minWidth: 0,
  verticalAlign: 'middle',
};

/** An entry by logo, desk number and name; struck through once it is out of the event. */
export function EntryLabel({ t, id, regNo, strong = false, dim = false, noLogo = false }: EntryLabelProps) {
  if (!id) return <span style={{ color: 'var(--text-quiet)' }}>—</span>;

  const out = isOutOfEvent(t, id);
  const logoUrl = noLogo ? undefined : findTeam(t, id)?.logoUrl;
  return (
    <span style={{ ...labelStyle, opacity: dim || out ? 0.55 : 1 }}>
      <Picture src={logoUrl} width={20} height={20} style={{ flex: 'none', borderRadius: 4, objectFit: 'cover' }} />
      <span style={{ ...monoDigitsStyle, flex: 'none', color: 'var(--text-quiet)', fontSize: 'var(--text-xs)' }}>
        T{regNo.get(id) ?? '?'}
      </span>
      <span
        style={{
          minWidth: 0,
          overflowWrap: 'anywhere',
          fontWeight: strong ? 700 : 600,
          textDecoration: out ? 'line-through' : undefined,
        }}
      >
        {findEntry(t, id)?.displayName ?? '—'}
      </span>
    </span>
  );
}
