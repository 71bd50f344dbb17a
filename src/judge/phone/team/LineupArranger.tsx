/*
 * Lets a captain put players in board order by tapping, moving and removing them. The list on
 * screen is the locked players of boards already played, followed by the captain's own choices.
 * onChange carries only those choices, while onDone gets the whole order, locked players included.
 * Nothing is stored here: the caller must pass the changed order back in, or the screen stays as
 * it was.
 */
import { capsLabelStyle } from '../../../kit/style/styleTokens';
import type { JudgeRoster } from '../../channel/judgeSnapshot';
import { CaptainScreen } from './CaptainScreen';

type LineupArrangerProps = {
  team: string;
  logo?: string;
  roster: JudgeRoster;
  /** Players in a lineup. */
  need: number;
  /** Whom the captain has set so far. */
  order: readonly string[];
  onChange: (order: string[]) => void;
  /** Who played the boards on record. */
  fixed: readonly string[];
  note?: string | null;
  onDone: (order: string[]) => void;
  onCancel: () => void;
  onBack: () => void;
};

/** A captain's secret: who plays which board. */
export function LineupArranger(props: LineupArrangerProps) {
  const { team, logo, roster, need, note, onChange, onDone, onCancel, onBack } = props;
  // Ids that aren't in this map are dropped from both lists below. That is why the rows can read a
  // member's name without a check.
  const members = new Map(roster.m.map((member) => [member.mid, member]));
  const fixed = props.fixed.filter((mid) => members.has(mid));
  // A locked player can't hold a second place, even if the captain had chosen them before their
  // board was recorded. With p1 fixed and an order of p2, p1, free is just p2 and the full order
  // is p1, p2.
  const free = props.order.filter((mid) => members.has(mid) && !fixed.includes(mid));
  const order = [...fixed, ...free];
  // A roster smaller than the lineup can still be finished: a need of 3 with 2 members gives a
  // goal of 2. With an empty roster the goal is 0, so Done is enabled at once.
  const goal = Math.min(need, members.size);
  const isComplete = order.length >= goal;
  // Below the goal these players can be tapped in. Once it is reached the same buttons are
  // disabled and headed as the reserve, so swapping one in means taking somebody out first.
  const unchosen = roster.m.filter(({ mid }) => !order.includes(mid));
  const nameOf = (mid: string) => `${members.get(mid)?.name ?? '?'}${mid === roster.cap ? ' ★' : ''}`;

  // Swaps two places in the full list, then cuts the locked players off again, because onChange
  // takes only the free part. With p1 fixed and p2, p3 free, a move from 2 to 1 gives p1, p3, p2
  // and reports p3, p2.
  const move = (from: number, to: number) => {
    // Places below fixed.length belong to boards already played and must not shift. The arrow
    // buttons are disabled at these same two limits.
    if (to < fixed.length || to >= order.length) return;
    // The swap needs a copy, since order is the list that this render shows and hands to onDone.
    const next = [...order];
    [next[from], next[to]] = [next[to]!, next[from]!];
    onChange(next.slice(fixed.length));
  };

  return (
    <CaptainScreen
      title={`Arrange ${team}`}
      team={team}
      logo={logo}
      secret="order"
      isComplete={isComplete}
      onDone={() => onDone(order)}
      onCancel={onCancel}
      onBack={onBack}
    >
      <p className="kvt-captain__text">
        Only <b>{team}</b>'s captain should see this screen. Tap the players in board order — #1 plays board 1. Fix the
        order with ▲▼. Whoever is left out is the reserve.
      </p>
      {note && <p className="kvt-captain__text">{note}</p>}
      {fixed.length > 0 && (
        <p className="kvt-tell kvt-tell--amber">
          {fixed.length === 1
            ? 'Board 1 is already played — that player is locked. Only the boards still to play are set here.'
            : `Boards 1–${fixed.length} are already played — those players are locked. Only the boards still to play are set here.`}
        </p>
      )}
      <ol className="kvt-order">
        {order.map((mid, place) => (
          <li key={mid} className="kvt-order__row">
            <b className="kvt-order__no">#{place + 1}</b>
            <span className="kvt-order__name">
              {nameOf(mid)}
              {place < fixed.length && ' · played'}
            </span>
            {place >= fixed.length && (
              <>
                <button
                  type="button"
                  aria-label={`Move ${members.get(mid)!.name} up`}
                  disabled={place === fixed.length}
                  onClick={() => move(place, place - 1)}
                >
                  ▲
                </button>
                <button
                  type="button"
                  aria-label={`Move ${members.get(mid)!.name} down`}
                  disabled={place === order.length - 1}
                  onClick={() => move(place, place + 1)}
                >
                  ▼
                </button>
                <button
                  type="button"
                  aria-label={`Take ${members.get(mid)!.name} out`}
                  onClick={() => onChange(free.filter((other) => other !== mid))}
                >
                  ✕
                </button>
              </>
            )}
          </li>
        ))}
      </ol>
      {unchosen.length > 0 && (
        <div className="bx-stack bx-stack--tight">
          <span style={capsLabelStyle}>
            {isComplete ? 'Reserve — not playing this match' : `Tap who plays board ${order.length + 1}`}
          </span>
          {unchosen.map(({ mid }) => (
            <button
              key={mid}
              type="button"
              className="kvt-pick"
              disabled={isComplete}
              onClick={() => onChange([...free, mid])}
            >
              {nameOf(mid)}
              {mid === roster.res && ' · registered reserve'}
            </button>
          ))}
        </div>
      )}
    </CaptainScreen>
  );
}
