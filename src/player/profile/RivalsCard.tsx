/*
 * Lists the opponents of a player with their record, one button per rival, and hands the whole
 * rival record to onSelect when a line is pressed. It holds no state and keeps the order in which
 * the rivals come in. Without rivals there is no card at all.
 */
import type { RivalRecord } from '../../backend/players/publicProfile';
import { Card } from '../../kit/layout/Card';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { injectSpectrumRingStyle } from '../../kit/people/spectrumRing';
import { formatMonthYear } from '../../shared/dates';

type RivalsCardProps = { rivals: readonly RivalRecord[] | undefined; onSelect: (rival: RivalRecord) => void };

/** Whom a player has met, and how it went. */
export function RivalsCard({ rivals = [], onSelect }: RivalsCardProps) {
  injectSpectrumRingStyle();
  if (rivals.length === 0) return null;
  return (
    <Card title="Rivals" padded={false}>
      <ul className="kvt-list">
        {rivals.map((rival) => {
          const { handle, wins, losses, draws, played, last_played } = rival;
          const name = rival.display_name || handle;
          // Draws are left out of the share. With 2 wins, 1 loss and 1 draw the line reads 2–1–1,
          // and 2 of 3 decided matches make 67%.
          const decided = wins + losses;
          // After nothing but draws this is 0 / 0 and thus NaN; the check for decided > 0 further
          // down keeps it off the page.
          const share = Math.round((wins / decided) * 100);
          return (
            <li key={handle}>
              <button type="button" className="kvt-line" onClick={() => onSelect(rival)}>
                <AuraAvatar src={rival.avatar_url} name={name} aura={rival.aura_color} size={40} />
                <span className="kvt-line__text">
                  <span className="kvt-line__name">
                    <Versus /> {name}
                  </span>
                  <span className="kvt-line__note">
                    {played} played{last_played && ` · last ${formatMonthYear(last_played)}`}
                  </span>
                </span>
                <span className="kvt-line__value">
                  {[wins, losses, ...(draws > 0 ? [draws] : [])].join('–')}
                  {decided > 0 && <small style={{ color: share >= 50 ? 'var(--win)' : undefined }}>{share}%</small>}
                </span>
              </button>
            </li>
          );
        })}
      </ul>
    </Card>
  );
}

export const Versus = () => <span style={{ color: 'var(--text-quiet)', fontWeight: 400 }}>vs</span>;
