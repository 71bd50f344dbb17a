/*
 * Opens one team match in a dialog and ties together its result, lineup and boards. The match is
 * located again in the event on each render, so changes from other devices arrive through t, and a
 * match that has gone closes the view. A bye and a walkover get a plain text; any other match goes
 * to OpenMatch, which passes store actions down to the editors. The editors report unsaved entries
 * through onUnsaved, and both close and LossNotice read that shared set. Result changes share one
 * writing action, whose busy state holds the dialog open.
 */
import { useLayoutEffect, useSyncExternalStore, type ReactNode, type RefObject } from 'react';
import type { EventState, Match, Side } from '../../../engine/model/event';
import { findEntry, findTeam, findTeamNote, hasKnockout, isTeamEvent } from '../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { boardOf, boardTally } from '../../../engine/team/boardRules';
import { legalScoreList, matchBoardRules, matchGamePoints } from '../../../engine/team/teamScoreLegality';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { Badge } from '../../../kit/layout/Badge';
import { useUnsavedParts, type OnUnsaved } from '../../../kit/hooks/useUnsavedNotice';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { mutedTextStyle, subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { isolateName } from '../../../shared/isolateName';
import type { TournamentSession } from '../../store/deskStore';
import { EntryLabel } from '../../views/EntryLabel';
import { Refusal } from '../../views/Refusal';
import { useSyncedAction, type SyncedAction } from '../../views/useSyncedAction';
import { BoardEditor } from './BoardEditor';
import { LineupEditor } from './LineupEditor';
import { firstBoardsOfSide } from './lineupOfMatch';
import { locateMatch, type MatchPlace } from './locateMatch';
import { MatchNotes } from './MatchNotes';
import { ResultChoice } from './ResultChoice';
import { TEAM_MATCH_SHEET } from './teamMatchSheet';
import { judgeIsScoringQuestion, KNOCKOUT_STARTED_TEXT, MATCH_GONE_TEXT, matchTitle } from './teamMatchTexts';

type TeamMatchDialogProps = {
  t: EventState;
  store: TournamentSession;
  matchId: string;
  /** Why the result can't be changed any more. Lineup and boards still can. */
  locked: string | null;
  onClose: () => void;
};

/** One match of a team event: its result, its lineup and every board. */
export function TeamMatchDialog({ t, store, matchId, locked, onClose }: TeamMatchDialogProps) {
  injectStyleOnce('bx-team-match-style', TEAM_MATCH_SHEET);
  // These hooks stand above the early returns because React needs the same hooks in the same order
  // on each render, also when the match disappears.
  const { unsaved, onUnsaved, mayDiscard } = useUnsavedParts();
  const writing = useSyncedAction();
  const place = locateMatch(t, matchId);
  if (!place || !isTeamEvent(t)) return null;

  const { match } = place;
  const title = matchTitle(t, place);
  const regNo = registrationNumbers(t.players);
  const labelOf = (id: string | null, strong = false) => <EntryLabel t={t} id={id} regNo={regNo} strong={strong} />;
  if (match.isBye) {
    return (
      <ModalDialog title={title} onClose={onClose}>
        {labelOf(match.playerAId, true)} has a bye this round.
      </ModalDialog>
    );
  }
  if (match.wo) {
    return (
      <ModalDialog title={title} onClose={onClose}>
        <Walkover t={t} match={match} labelOf={labelOf} />
      </ModalDialog>
    );
  }

  function close() {
    // The answer may be that the result stays as it was.
    if (writing.isBusy || !mayDiscard('Close this match? What you entered is not saved yet.')) return;
    // Has to come before onClose. The user has agreed to drop the entries, and a set that still
    // held some would make LossNotice raise its alert while the dialog unmounts.
    unsaved.current.clear();
    onClose();
  }
  return (
    <ModalDialog title={title} width={860} onClose={close}>
      <OpenMatch {...{ t, store, place, locked, labelOf, onUnsaved, writing }} />
      <LossNotice unsaved={unsaved} />
    </ModalDialog>
  );
}

/** Another laptop can take the round back, or withdraw a team, while somebody fills in a board: the whole form goes. */
function LossNotice({ unsaved }: { unsaved: RefObject<ReadonlySet<string>> }) {
  // A layout effect, since the parts of the form sign off in theirs that come later.
  useLayoutEffect(() => {
    // The set itself is kept, not a copy, so the cleanup sees what is unsaved at the moment of
    // unmounting. This works as long as the set is changed in place and not replaced by a new one.
    const parts = unsaved.current;
    return () => {
      // Also reached when the match turns into a walkover, since that view has no LossNotice. An
      // ordinary close has emptied the set by then and stays silent.
      if (parts.size > 0) window.alert(MATCH_GONE_TEXT);
    };
  }, [unsaved]);
  return null;
}

type LabelOf = (id: string | null, strong?: boolean) => ReactNode;

function Walkover({ t, match, labelOf }: { t: EventState; match: Match; labelOf: LabelOf }) {
  const loserId = match.winnerId === match.playerAId ? match.playerBId : match.playerAId;
  // Goes by the start of the withdrawal reason, in capitals or not: "DQ" or "dq, late" counts as a
  // disqualification. With no reason on record the text says that the team withdrew.
  const isDisqualified = /^dq/i.test(findTeam(t, loserId ?? '')?.withdrawal?.reason ?? '');
  const loser = findEntry(t, loserId ?? '')?.displayName || 'that team';
  return (
    <div className="bx-stack">
      <div className="bx-row">
        <Badge tone="loss">W/O</Badge> {labelOf(match.winnerId, true)} wins — {labelOf(loserId)}{' '}
        {isDisqualified ? 'was disqualified' : 'withdrew'}.
      </div>
      <p className="bx-hint">
        A walkover is a match win with no boards and no battle points: the board and point differences do not change,
        and nobody played it.{' '}
        {hasKnockout(t)
          ? 'The knockout has started, so it stands for good.'
          : `It stands unless ${loser} is reinstated on the Teams tab before the knockout (or the crown).`}
      </p>
    </div>
  );
}

type OpenMatchProps = Pick<TeamMatchDialogProps, 't' | 'store' | 'locked'> & {
  place: MatchPlace;
  labelOf: LabelOf;
  onUnsaved: OnUnsaved;
  writing: SyncedAction;
};

function OpenMatch({ t, store, locked, place, labelOf, onUnsaved, writing }: OpenMatchProps) {
  const { judges, team } = store;
  // React compares the result of getMatchJudges by identity, so it has to return the same map
  // until something changes. A new map on each call would render without end.
  const matchJudges = useSyncExternalStore(judges.subscribeMatchJudges, judges.getMatchJudges);
  const { match, stage } = place;
  const isFinal = match.status === 'final';
  // A final match has no judge for this purpose, so correcting its result does not ask whether to
  // override a phone.
  const judge = isFinal ? undefined : matchJudges.get(match.id);
  const note = findTeamNote(t, match.id);
  const rules = matchBoardRules(t, match.id);
  const points = matchGamePoints(t, match);
  // An empty name falls back to the side letter just like a missing entry, so labels and questions
  // have something to show.
  const nameOf = (id: string | null, side: string) => findEntry(t, id ?? '')?.displayName || side;
  const names = { a: nameOf(match.playerAId, 'A'), b: nameOf(match.playerBId, 'B') };
  // Shared by the score chips, the forfeits and the button that takes the result from the boards.
  // Without a judge it agrees at once. Saving a lineup or a board does not go through it.
  const mayEnter = () => !judge || window.confirm(judgeIsScoringQuestion(judge));

  return (
    <div className="bx-tmatch bx-stack">
      <div className="bx-tmatch__head">
        {labelOf(match.playerAId, points.winnerId === match.playerAId)}
        <span className="bx-tmatch__score">
          {points.a}–{points.b}
        </span>
        {labelOf(match.playerBId, points.winnerId === match.playerBId)}
      </div>
      <MatchNotes t={t} place={place} note={note} judgeName={match.claimedBy?.name ?? judge?.name} />
      {stage === 'swiss' && hasKnockout(t) && <p style={warningTextStyle}>{KNOCKOUT_STARTED_TEXT}</p>}
      {locked && <p className="bx-hint">🔒 {locked}</p>}
      <Refusal text={writing.refusal} />
      {!locked && <ResultChoice {...{ t, store, place, names, mayEnter, writing }} />}
      {!note?.forfeit && (
        <LineupEditor
          t={t}
          m={match}
          shape={rules}
          lineup={note?.lineup}
          reentry={note?.reentry}
          nameA={names.a}
          nameB={names.b}
          onSave={(a, b) => team.setLineup(match.id, a, b)}
          onUnsaved={onUnsaved}
        />
      )}
      <section className="bx-stack bx-stack--tight">
        <h4 style={subheadStyle}>
          Boards <span className="bx-tmatch__rule">— each player's battles (first to 4)</span>
        </h4>
        {note?.boards && (
          <BoardTally
            names={names}
            tally={boardTally(note)}
            canSet={([a, b]) =>
              !locked &&
              legalScoreList(rules, stage).some(([x, y]) => x === a && y === b) &&
              (!isFinal || a !== points.a || b !== points.b)
            }
            onSet={(a, b) => mayEnter() && void writing.run(() => team.setResult(match.id, a, b))}
          />
        )}
        {note?.forfeit ? (
          <p style={mutedTextStyle}>A forfeit has no boards. Enter a real result above to replace the forfeit.</p>
        ) : (
          <ol className="bx-tmatch__boards">
            {Array.from({ length: rules.boards }, (_, index) => {
              const n = index + 1;
              // Boards are counted from 1 here, while the lineup arrays use the index from 0. With
              // a lineup of 3, board 3 gets null and board 4 is the first to get a pool, built
              // from that side's first three boards.
              const poolOf = (side: Side) => (n > rules.lineup ? firstBoardsOfSide(note, side, rules.lineup) : null);
              return (
                <BoardEditor
                  key={n}
                  t={t}
                  m={match}
                  n={n}
                  saved={boardOf(note, n)}
                  lineupA={note?.lineup?.a[index]}
                  lineupB={note?.lineup?.b[index]}
                  pickFromA={poolOf('a')}
                  pickFromB={poolOf('b')}
                  nameA={names.a}
                  nameB={names.b}
                  onSave={(board) => team.saveBoard(match.id, n, board)}
                  onClear={() => team.clearBoard(match.id, n)}
                  onUnsaved={onUnsaved}
                />
              );
            })}
          </ol>
        )}
      </section>
    </div>
  );
}

/**
 * The owner decides through canSet whether the tally may become the result. It has to be a legal
 * score in an unlocked match. In a final match it must also differ from the present points,
 * whereas a live match already at 3–0 can still be set to 3–0, which ends it.
 */
type BoardTallyProps = {
  names: Record<Side, string>;
  tally: [a: number, b: number];
  canSet: (tally: [a: number, b: number]) => boolean;
  onSet: (a: number, b: number) => void;
};

/** What the boards add up to, and one press to make it the result. */
function BoardTally({ names, tally, canSet, onSet }: BoardTallyProps) {
  const [a, b] = tally;
  return (
    <div className="bx-row bx-row--apart">
      <span>
        Boards say {isolateName(names.a)}{' '}
        <b className="bx-tmatch__points">
          {a}–{b}
        </b>{' '}
        {isolateName(names.b)}
      </span>
      {canSet(tally) && (
        <Button type="button" size="sm" onClick={() => onSet(a, b)}>
          Set the result to {a}–{b} from the boards
        </Button>
      )}
    </div>
  );
}
