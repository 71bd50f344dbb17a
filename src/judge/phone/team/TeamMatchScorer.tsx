/*
 * Runs one team match on the judge's phone and chooses the screen for its current stage. The outer
 * component waits until the stored records are ready; Scorer then opens the match's record and, at
 * each render, derives play from the match, the record and the taps. A lock held elsewhere comes
 * first, then the pad while a board is being played, and otherwise the captains' card or the
 * decided card. Taps and picks go out through actions and come back as a changed record or state,
 * from which play is derived anew.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import type { Side } from '../../../engine/model/event';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Notice } from '../frame/mainNotice';
import { NoticeLine } from '../frame/NoticeLine';
import { useFromTop } from '../frame/useFromTop';
import { scoreOnRecord, type Judging, type JudgingState } from '../judging';
import { boardsOf } from '../pad/madeTaps';
import { ReleasePair, sharedMatchNotice, TakeOverCard, useLockHolder } from '../pad/TakeOver';
import { BoardPad } from './BoardPad';
import { BoardPicker } from './BoardPicker';
import { CaptainsCard } from './CaptainsCard';
import { DecidedCard } from './DecidedCard';
import { LineupArranger } from './LineupArranger';
import { useLiveBoard } from './liveBoard';
import { teamActions, type TeamActions } from './teamActions';
import { teamName, teamPlay, type TeamPlay } from './teamPlay';
import { teamRecords, type TeamRecords } from './teamRecords';
import { useTeamSheet } from './teamSheet';
import { PlayedBoards, TeamScore, UndoBoard } from './TeamScore';
import { useArranging } from './useArranging';
import { useTeamBubble } from './useTeamBubble';
import { useUndoWindow } from './useUndoWindow';

export type TeamMatchScorerProps = {
  judging: Judging;
  state: JudgingState;
  match: JudgeMatch;
  notice: Notice | null;
  onBack: () => void;
};

/** One open team match, as soon as this phone knows what it has kept of it. */
export function TeamMatchScorer(props: TeamMatchScorerProps) {
  useTeamSheet();
  const records = teamRecords();
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    // The records can become ready after this screen has been left; the flag keeps that late
    // answer from setting state.
    let isShown = true;
    void records.ready().then(() => isShown && setReady(true));
    return () => void (isShown = false);
  }, [records]);
  // Scorer opens and reads the record in its very first render, so it must not mount before the
  // records are ready.
  return isReady ? <Scorer records={records} {...props} /> : <output>Loading…</output>;
}

function Scorer({ records, judging, state, match, notice, onBack }: TeamMatchScorerProps & { records: TeamRecords }) {
  // A lazy initial state opens the record and builds the actions at mount and not again at each
  // render. It stands above the store hook because the record has to be open before it is read.
  const [actions] = useState(() => {
    records.open(match.id);
    return teamActions(judging, records, match);
  });
  // The store must hand back the same object until the record changes; a new one at each read
  // would make React render without end.
  const record = useSyncExternalStore(records.subscribe, () => records.get(match.id));
  const play = teamPlay(match, record, boardsOf(state.taps, match.id));
  // Joined into one string, the four values compare equal while the stage stays the same, which a
  // new array at each render would not.
  useFromTop([play.boardNo, play.isStarted, play.needsPick, play.isDecided].join());
  const lock = useLockHolder(judging, state, match);
  const isConfirmed = state.confirmed !== null;
  const captain = useArranging();
  const isLocked = lock.holder !== null;
  // Taken out on its own so that the effect depends on the function and not on the whole captain
  // object.
  const { close } = captain;
  // The lock card already replaces the captain's screen, but the chosen side is held up here and
  // could open that screen again once the lock is gone.
  useEffect(() => {
    if (isLocked) close();
  }, [isLocked, close]);

  // Entries are kept by board number, so the count of played boards is also the key of the last
  // one: after 2 boards this reads entry 2. Without an entry there is no undo to offer.
  const lastBoard = record.sent?.[play.played];
  const isFresh = useUndoWindow(lastBoard?.at);
  // Besides the time window, nothing may have followed the board: no tap in the next one, no
  // confirmed result and no final still pending.
  const canUndo = isFresh && lastBoard && play.taps.length === 0 && !isConfirmed && !judging.isFinalPending(match.id);
  const undo = canUndo ? (
    <UndoBoard n={play.played} team={teamName(match, lastBoard.side)} onUndo={() => actions.undoBoard(play.played)} />
  ) : null;

  useTeamBubble({
    match,
    play,
    state,
    actions,
    lock: lock.holder,
    undoable: canUndo ? lastBoard.side : null,
    isConfirmed,
  });

  // When this turns false, useLiveBoard sends nothing more and clears the stored nxKey, so the
  // note about the next board can go out again if the match comes back.
  const isMine = match.judgedById === judging.judge.id && !isConfirmed;
  useLiveBoard(judging, records, { match, record, play, isMine });

  // This return stands below all of the component's hooks, since React needs the same hooks in the
  // same order at each render.
  if (lock.holder) {
    return (
      <TakeOverCard holder={lock.holder} notice={notice} onTakeOver={lock.takeOver} onBack={onBack}>
        Take over only if they're handing the match to you at the table — taking over locks <em>their</em> phone.
      </TakeOverCard>
    );
  }

  const scoreIs = scoreOnRecord(state, match.id);
  const notices: (Notice | null)[] = [
    scoreIs
      ? {
          tone: 'amber',
          text: `The board tally on record is ${scoreIs.a}–${scoreIs.b} — your view has been updated. Check the boards, then confirm again.`,
        }
      : null,
    notice,
    sharedMatchNotice(judging, match),
  ];
  const boards = <PlayedBoards match={match} record={record} play={play} />;

  // A started match leaves the pad in two cases: an extra board waits for its picks, or the match
  // is decided.
  if (play.isStarted && !play.needsPick && !play.isDecided) {
    return (
      <BoardPad match={match} record={record} play={play} actions={actions} notices={notices} undo={undo}>
        {boards}
      </BoardPad>
    );
  }
  const isUntouched = !play.isStarted && !match.lu && play.played === 0;
  return (
    <>
      <NoticeLine notices={notices} />
      <TeamScore match={match} play={play} />
      {play.isDecided ? (
        <DecidedCard match={match} play={play} isConfirmed={isConfirmed} actions={actions}>
          {boards}
        </DecidedCard>
      ) : (
        <CaptainsCard match={match} play={play} actions={actions} onArrange={captain.arrange} />
      )}
      {undo}
      {play.needsPick && boards}
      {isUntouched && <ReleasePair judging={judging} matchId={match.id} onBack={onBack} />}
      <Captain match={match} play={play} actions={actions} side={captain.side} onClose={captain.close} />
    </>
  );
}

type CaptainProps = {
  match: JudgeMatch;
  play: TeamPlay;
  actions: TeamActions;
  side: Side | null;
  onClose: () => void;
};

/** What a captain sets without the other team looking. */
function Captain({ match, play, actions, side, onClose }: CaptainProps) {
  /** An order that was left half-way waits for the same captain, and for nobody else. */
  const [draft, setDraft] = useState<{ side: Side; order: string[] } | null>(null);
  // With no side open nothing is drawn, but the component stays mounted, and so the draft outlives
  // a trip back to the card.
  if (!side) return null;
  // Setting state while rendering makes React start over at once with the new draft. The sides
  // then match, so it doesn't loop. A draft left by a is replaced with an empty one as soon as b
  // opens, which keeps a's order from b's captain.
  if (draft?.side !== side) setDraft({ side, order: [] });
  const { boardNo, lineup, boards, onRecord, orders, rosterOf } = play;
  // For the picker both ways out simply close. The arranger overrides onCancel below, so there
  // Cancel drops the draft while going back keeps it.
  const shared = {
    team: teamName(match, side),
    logo: side === 'a' ? match.aLogo : match.bLogo,
    roster: rosterOf(side),
    onCancel: onClose,
    onBack: onClose,
  };
  if (play.needsPick) {
    // One place for each board up to this one, empty where the player isn't known. With a lineup
    // of 3 and board 5, places 0 to 2 become first, place 3 becomes picks and place 4 is the
    // initial choice.
    const order = Array.from({ length: boardNo }, (_, place) => orders[side][place] ?? '');
    return (
      <BoardPicker
        {...shared}
        n={boardNo}
        first={order.slice(0, lineup)}
        picks={order.slice(lineup, boardNo - 1).filter((mid) => mid)}
        initial={order[boardNo - 1]}
        onDone={(mid) => {
          actions.pick(side, mid);
          onClose();
        }}
      />
    );
  }
  // This side's players on the recorded boards, looking no further than the lineup: 4 boards on
  // record with a lineup of 3 give 3 places. Only the run before the first gap is locked below,
  // because locked players fill the places from board 1 on. So p1, a gap, p3 locks p1 alone.
  const played = Array.from(
    { length: Math.min(onRecord, lineup) },
    (_, place) => match.bd?.find(({ n }) => n === place + 1)?.[side] ?? '',
  );
  const forget = () => {
    setDraft(null);
    onClose();
  };
  return (
    <LineupArranger
      {...shared}
      need={lineup}
      order={draft?.side === side ? draft.order : []}
      onChange={(order) => setDraft({ side, order })}
      fixed={played.slice(0, played.includes('') ? played.indexOf('') : played.length)}
      note={
        play.isRepick
          ? `This final is best of ${boards} — if it reaches board ${lineup + 1}, you'll pick again from these ${lineup}.`
          : null
      }
      onDone={(order) => {
        actions.setOrder(side, order);
        forget();
      }}
      onCancel={forget}
    />
  );
}
