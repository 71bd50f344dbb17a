/*
 * Draws the cards for the steps of a knockout: what the live feed shows, round 1 of an event
 * without Swiss, advancing a round and crowning the champion. They share the layout of ActionLine.
 * Undoing, advancing and crowning run through a synced action that gives the busy flag and the
 * refusal. The last two cards own theirs, while the round 1 card is handed one by its parent.
 * Switching the broadcast goes straight to the session.
 */
import type { ReactNode, Ref } from 'react';
import { findEntry } from '../../../engine/model/findInEvent';
import { Badge } from '../../../kit/Badge';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { askWhenSynced, goAloneQuestion, useSyncedAction, type SyncedAction } from '../../views/useSyncedAction';

const UNDO_QUESTION = 'Undo start? Round 1 is removed and the roster unlocks, so you can fix it and start again.';

/** One thing to know, and at its right what can be done about it. */
function ActionLine({ badge, text, children }: { badge?: ReactNode; text: ReactNode; children?: ReactNode }) {
  // Badge and children may both be missing. The right-hand row is drawn even when it is empty.
  return (
    <div className="bx-row bx-row--apart" style={{ gap: 'var(--space-3)' }}>
      <div className="bx-stack bx-stack--tight" style={{ flex: '1 1 280px', alignItems: 'flex-start' }}>
        {badge}
        {text}
      </div>
      <div className="bx-row">{children}</div>
    </div>
  );
}

/** What the hall sees on the live feed: who advanced, or the bracket. */
export function BroadcastCard({ session, goLive }: { session: TournamentSession; goLive: ReactNode }) {
  // The broadcast value alone picks the card: "knockout" offers the way back to the cut reveal,
  // and "cut" offers the goLive control handed in.
  if (session.broadcast === 'knockout') {
    const badge = (
      <Badge tone="live" solid dot pulse>
        Live is showing · Knockout bracket
      </Badge>
    );
    return (
      <Card>
        <ActionLine badge={badge} text="The audience is watching the bracket.">
          {/* The second half of a double press on "Start knockout rounds" lands here and must not undo the first. */}
          <Button variant="ghost" size="sm" onClick={({ detail }) => detail < 2 && session.setBroadcast('cut')}>
            Back to cut reveal
          </Button>
        </ActionLine>
      </Card>
    );
  }
  // Any other value gives no card, so goLive can be reached here only during the cut reveal.
  if (session.broadcast !== 'cut') return null;
  const badge = (
    <Badge tone="accent" solid>
      Live is showing · Cut reveal
    </Badge>
  );
  return (
    <Card glow>
      <ActionLine
        badge={badge}
        text="The audience still sees who advanced. Set the stadiums and check decks, then go live."
      >
        {goLive}
      </ActionLine>
    </Card>
  );
}

type StraightRoundOneCardProps = {
  /**
   * The parent holds this state. The card only picks its label and variant from it and reports a
   * press through onToggle.
   */
  isCallSheetOpen: boolean;
  onToggle: () => void;
  session: TournamentSession;
  /** The tab shows its refusal: a match that started meanwhile takes this card away. */
  undoing: SyncedAction;
};

export function StraightRoundOneCard({ isCallSheetOpen, onToggle, session, undoing }: StraightRoundOneCardProps) {
  // The busy flag belongs to the parent's action, so the button is also locked while something
  // else runs through that same action.
  const { isBusy, run } = undoing;
  /** The question rests on what the other desks have entered, too. */
  const undoStart = () =>
    run(askWhenSynced(session, UNDO_QUESTION, session.bracket.undoStart), goAloneQuestion('Undo the start'));
  const badge = (
    <Badge tone="accent" solid>
      Round 1
    </Badge>
  );
  // Only the undo is locked while the desks sync. The call sheet can still be opened and closed
  // meanwhile.
  return (
    <Card>
      <ActionLine
        badge={badge}
        text="No Swiss, so there is no cut to reveal: the live feed shows the bracket as soon as it is paired. Call round 1 by desk number from the call sheet."
      >
        <Button reads variant={isCallSheetOpen ? 'primary' : 'secondary'} size="sm" onClick={onToggle}>
          {isCallSheetOpen ? 'Show the bracket' : 'Call sheet'}
        </Button>
        <Button variant="ghost" size="sm" disabled={isBusy} onClick={undoStart}>
          {isBusy ? 'Syncing every desk…' : 'Undo start'}
        </Button>
      </ActionLine>
    </Card>
  );
}

type NextStepProps = {
  session: TournamentSession;
  /** The button that leads on. A double press on what led to it must not press it too. */
  buttonRef: Ref<HTMLButtonElement>;
};

export function ChampionCard({ session, championId, buttonRef }: NextStepProps & { championId: string }) {
  const event = session.tournament!;
  // The fallback is for a missing value only. A configured 0 is kept and reads "Crown & award 0
  // pts".
  const points = event.config.championshipPoints ?? 4;
  const { isBusy, refusal, run } = useSyncedAction();
  // Also used in the question about going on alone, where an id without an entry would read "Crown
  // —".
  const champion = findEntry(event, championId)?.displayName ?? '—';
  const badge = (
    <Badge tone="accent" solid>
      Champion
    </Badge>
  );
  const name = (
    <strong
      style={{
        fontFamily: 'var(--font-display)',
        fontSize: 'var(--text-3xl)',
        lineHeight: 1.1,
        overflowWrap: 'anywhere',
        textTransform: 'uppercase',
      }}
    >
      {champion}
    </strong>
  );
  // The button gives way to the badge only when the session's champion is this very id. Crowning
  // is wrapped in a function because it needs the id in front of the options that run supplies.
  return (
    <Card glow accentEdge>
      <ActionLine badge={badge} text={name}>
        {session.championId === championId ? (
          <Badge tone="win">+{points} championship pts awarded</Badge>
        ) : (
          <Button
            ref={buttonRef}
            size="lg"
            disabled={isBusy}
            onClick={({ detail }) =>
              detail < 2 &&
              run((options) => session.crownChampion(championId, options), goAloneQuestion(`Crown ${champion}`))
            }
          >
            {isBusy ? 'Syncing every desk…' : `Crown & award ${points} pts`}
          </Button>
        )}
      </ActionLine>
      <Refusal text={refusal} />
    </Card>
  );
}

/**
 * The browser counts clicks in detail: 1 for a single press, 2 for the second half of a double
 * press, 0 from the keyboard. Anything below 2 goes through, so a double press cannot advance two
 * rounds.
 */
export function AdvanceCard({ session, buttonRef }: NextStepProps) {
  // The session's advanceKnockout is handed to run as a bare function, so it has to work without
  // being called on the session object.
  const { isBusy, refusal, run } = useSyncedAction();
  return (
    <Card accentEdge>
      <ActionLine text="Round complete — advance the bracket.">
        <Button
          ref={buttonRef}
          disabled={isBusy}
          onClick={({ detail }) => detail < 2 && run(session.advanceKnockout, goAloneQuestion('Advance the bracket'))}
        >
          {isBusy ? 'Syncing every desk…' : 'Advance'}
        </Button>
      </ActionLine>
      <Refusal text={refusal} />
    </Card>
  );
}
