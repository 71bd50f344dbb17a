/*
 * Shows where the player's team stands at an event and offers what is still open: picking a deck,
 * sending the receipt, looking at the team. What appears follows from the status in mine, with
 * check-in deciding first, then a move by the desk, then membership. Actions go up through take;
 * the only request sent directly from here is the receipt's upload.
 */
import { useState } from 'react';
import { notifyFeedChanged, type EventFeedItem } from '../../backend/events/eventFeed';
import type { EventTeamStatus, TeamRef } from '../../backend/teams/eventTeamStatus';
import { setTeamReceipt } from '../../backend/teams/playerTeams';
import { registrationStatusText } from '../../backend/teams/teamRegistrations';
import { Badge } from '../../kit/layout/Badge';
import { useMyDecks } from '../builds/useMyDecks';
import { ReceiptPicker } from '../events/ReceiptRow';
import { PickDeckPrompt } from './PickDeckPrompt';
import { SignedUpTeamDetails } from './SignedUpTeamDetails';
import type { PanelEvent, TeamPreregAction } from './teamPreregSteps';
import { lineupSummaryText } from './teamTexts';

type MySignedUpTeamProps = {
  item: EventFeedItem;
  mine: EventTeamStatus;
  team: TeamRef;
  event: PanelEvent;
  isBusy: boolean;
  take: (action: TeamPreregAction) => void;
};

/** How the player's team stands at this event, and what the player still has to do for it. */
export function MySignedUpTeam({ item, mine, team, event, isBusy, take }: MySignedUpTeamProps) {
  const [isOpen, setOpen] = useState(false);
  const { title } = event;
  const { member, checkedIn, moved, complete } = mine;
  // A missing lineup is treated like an empty one, which shows neither the lineup nor the warning
  // that the player isn't in it.
  const lineup = mine.lineup ?? [];
  // An unknown count becomes 0 and hides the line, instead of claiming that no team has signed up.
  const count = item.teamsCount ?? 0;
  // There is one receipt per team, so it is offered to whoever registered the team and to the
  // captain. They must also still be a member, before check-in, at an event that asks for a
  // downpayment.
  const isCashier = mine.registeredByMe || mine.myRole === 'captain';
  return (
    <div className="kvt-slot">
      <div className="kvt-slot__head">
        <h4>
          ✓ {team.name} <Badge tone={complete ? 'win' : 'accent'}>{registrationStatusText(mine)}</Badge>
        </h4>
      </div>
      {count > 0 && (
        <p className="kvt-slot__note">
          {count} {count === 1 ? 'team' : 'teams'} pre-registered
        </p>
      )}
      {moved && (
        <p className="kvt-teamwarn">
          The desk moved you to {mine.onLineup && !member ? team.name : 'another team'} for {title} — only the desk can
          change your team here.
        </p>
      )}
      {checkedIn ? (
        <>
          <p>🔒 Checked in at the desk — changes happen there.</p>
          {lineup.length > 0 && (
            <p className="kvt-slot__note">
              Lineup at {title}: {lineupSummaryText(lineup)}
            </p>
          )}
          {member && lineup.length > 0 && !lineup.some(({ me }) => me) && (
            <p className="kvt-teamwarn">The desk's lineup doesn't include you for this event.</p>
          )}
        </>
      ) : (
        !moved &&
        (member ? (
          <MyEventDeck
            item={item}
            mine={mine}
            event={event}
            onPick={() => take({ do: 'open', flow: { name: 'deck' } })}
          />
        ) : (
          <p className="kvt-slot__note">
            You left {team.name} after it was checked in — the desk still has you on its lineup.
          </p>
        ))
      )}
      {member && !checkedIn && item.downpaymentRequired && isCashier && (
        <>
          <p className="kvt-slot__note">
            {mine.receiptAt
              ? `Team receipt sent ✓${mine.paid ? ' · Paid' : ''}`
              : 'Attach the team’s downpayment screenshot (one per team)'}
          </p>
          <ReceiptPicker
            // What it said of the last one is over.
            key={mine.receiptAt}
            label={mine.receiptAt ? 'Replace' : '📎 Attach'}
            upload={async (file) => {
              // The feed is told after a failure as well, since a lost answer doesn't prove that
              // the receipt didn't arrive. The rejection still passes on to ReceiptPicker.
              await setTeamReceipt(file, item.id, team.id).finally(notifyFeedChanged);
              // Reached only when the upload succeeded, so the message can't follow a failed one.
              take({ do: 'say', ok: true, text: 'Team receipt sent ✓' });
            }}
          />
        </>
      )}
      <button
        type="button"
        className="kvt-textlink"
        style={{ justifySelf: 'start' }}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        Team {isOpen ? '▾' : '▸'}
      </button>
      {isOpen && <SignedUpTeamDetails item={item} team={team} event={event} isBusy={isBusy} take={take} />}
    </div>
  );
}

type MyEventDeckProps = Pick<MySignedUpTeamProps, 'item' | 'mine' | 'event'> & { onPick: () => void };

/**
 * Rendered only for a member who is neither checked in nor moved, so those cases aren't tested
 * again here.
 */
function MyEventDeck({ item, mine, event, onPick }: MyEventDeckProps) {
  const { data: decks } = useMyDecks();
  // A deckOpen of false is an answer and is kept; only null or undefined falls back to the event.
  // In that case, at a live event that is still accepting, a player without a deck may pick one,
  // while a player who has one can't change it.
  const { myDeckId, deckOpen } = mine;
  // A server that does not say: once the event runs, a picked deck is the desk's business.
  const canPick = deckOpen ?? (event.accepting && !(item.status === 'live' && myDeckId !== null));
  // Without a deck there is nothing to name, so the player gets either the prompt or the hint to
  // go to the desk.
  if (!myDeckId) {
    return canPick ? (
      <PickDeckPrompt title={event.title} onPick={onPick} />
    ) : (
      <p className="kvt-slot__note">Your deck: not picked yet — give it at the desk</p>
    );
  }
  // The status holds only the deck's id, and the name is looked up in the player's own decks.
  // Until they have loaded, or when the id isn't among them, "…" stands in.
  return (
    <div className="bx-row">
      🧩 Your deck: <strong>{decks?.find(({ id }) => id === myDeckId)?.name ?? '…'}</strong>
      {canPick && (
        <button type="button" className="kvt-textlink" onClick={onPick}>
          Change deck
        </button>
      )}
    </div>
  );
}
