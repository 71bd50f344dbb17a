import type { TeamCheckinResult } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import type { PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { cleanMemberDeck, deckFillText, deckKey, fillDecksPickedOnline, repeatsPart } from '../draft/memberDecks';
import { teamLabel } from '../draft/teamMembers';
import type { SentDecks } from '../roster/saveTeamDraft';

/**
 * The event as every desk knows it now, or this one alone when the others can't be reached: an answer of the server may
 * come long after the press.
 */
export async function eventNow(store: TournamentSession, t: EventState): Promise<EventState | null> {
  const event = (await store.freshEvent()) ?? (await store.freshEvent({ force: true }));
  return event?.id === t.id ? event : null;
}

type ApplyOptions = {
  store: TournamentSession;
  t: EventState;
  entryId: string;
  result: Pick<TeamCheckinResult, 'decks' | 'auto'>;
  index: PartsIndex;
  /** The decks that the form knew, when a form was open. */
  known?: SentDecks;
  /** Handles whose deck was settled before: without one they stay without. */
  seated?: string[];
};

/** Takes over what members picked online meanwhile, and says so. What the desk set itself stays. */
export async function applyOnlineDecks(options: ApplyOptions): Promise<string> {
  const { store, t, entryId, result, index, known, seated = [] } = options;
  const event = (await eventNow(store, t)) ?? t;
  const team = findTeam(event, entryId);
  const label = team ? teamLabel(event, entryId).split(' ')[0]! : 'its entry';
  const started = event.rounds.length > 0;
  let members = team?.members ?? [];
  const updated: string[] = [];
  const kept: string[] = [];

  for (const { handle, deck, keptDesk } of known ? changedOnline(known, result) : []) {
    const text = `@${handle} → ${deck ? `“${deck.name}”` : 'no deck'}`;
    const member = members.find((one) => canonHandle(one.handle ?? '') === handle);
    if (keptDesk || started || !member) {
      kept.push(text);
      continue;
    }
    const { deck: _, ...rest } = member;
    const combos = cleanMemberDeck(deck?.combos ?? [], index.integrated);
    const changed = { ...rest, ...(combos.length > 0 && { deck: combos }) };
    members = members.map((one) => (one === member ? changed : one));
    updated.push(text);
  }

  const fill = fillDecksPickedOnline(members, result, {
    started,
    isLegal: (combos) => !repeatsPart(combos, index),
    skip: (handle) => seated.includes(handle) || (known !== undefined && Object.hasOwn(known.prefill, handle)),
  });
  if (team && updated.length + fill.picked.length + fill.filled.length > 0) {
    store.team.updateTeam(entryId, { members: fill.members });
  }
  const sentences = [
    updated.length > 0 && ` Picked online after this list was read: ${updated.join(', ')} — now on ${label}.`,
    kept.length > 0 &&
      ` Also picked online just now: ${kept.join(', ')} — ${label} keeps the deck set at the desk (Edit it to change).`,
  ];
  return deckFillText(fill, label) + sentences.filter(Boolean).join('');
}

/** Decks that their players changed online since the form was filled. */
function changedOnline({ prefill, sent }: SentDecks, { decks, auto }: ApplyOptions['result']) {
  const chosen = new Set(auto.map(({ handle }) => canonHandle(handle)));
  return (decks ?? []).flatMap(({ handle: typed, deck }) => {
    const handle = canonHandle(typed);
    const before = Object.hasOwn(prefill, handle) ? prefill[handle] : undefined;
    const row = sent.find((one) => canonHandle(one.handle) === handle);
    if (before === undefined || deckKey(deck?.combos) === before || !row || chosen.has(handle)) return [];
    return [{ handle, deck, keptDesk: deckKey(row.deck) !== before }];
  });
}
