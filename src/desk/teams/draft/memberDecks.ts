import type { TeamCheckinResult } from '../../../backend/teams/teamRegistrations';
import type { DeckCombo, EventTeamMember } from '../../../engine/model/event';
import { normalizeCombo } from '../../../gear/comboSlots';
import { findDeckPartClashes } from '../../../gear/findDeckPartClashes';
import type { IntegratedSets, PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';

/** Three beys, each with what it really holds. */
export function normalizeDeck(combos: readonly DeckCombo[] | null | undefined): DeckCombo[] {
  return [0, 1, 2].map((bey) =>
    Object.fromEntries(
      Object.entries(combos?.[bey] ?? {}).filter(([, value]) => typeof value === 'string' && value.trim()),
    ),
  );
}

export const deckKey = (combos: readonly DeckCombo[] | null | undefined) => JSON.stringify(normalizeDeck(combos));

const holdsParts = (combo: DeckCombo) => Object.keys(combo).some((key) => key !== 'system');
export const filledCombos = (combos: readonly DeckCombo[] | null | undefined) =>
  normalizeDeck(combos).filter(holdsParts);
export const deckHasParts = (combos: readonly DeckCombo[] | null | undefined) => filledCombos(combos).length > 0;

/** A deck as it is stored with a member. */
export const cleanMemberDeck = (combos: readonly DeckCombo[], integrated: IntegratedSets | null) =>
  combos.map((combo) => normalizeCombo(combo, integrated)).filter(holdsParts);

export const repeatsPart = (combos: readonly DeckCombo[], index: PartsIndex) =>
  findDeckPartClashes([combos], index).length > 0;

type OnlineDecks = Pick<TeamCheckinResult, 'decks' | 'auto'>;

/** What became of the decks that players picked online, or that the server chose for them. */
export type DeckFill = {
  members: EventTeamMember[];
  /** One of the player's saved decks was used. */
  picked: string[];
  /** The player picked it online. */
  filled: string[];
  /** The entry keeps its own deck. */
  kept: string[];
  /** It repeats a part. */
  refused: string[];
};

type FillOptions = {
  started: boolean;
  isLegal?: (combos: DeckCombo[]) => boolean;
  /** Handles whose deck the desk has looked at already. */
  skip?: (handle: string) => boolean;
};

/** Gives members without a deck the one that the server knows. After round 1 decks stay as they are. */
export function fillDecksPickedOnline(
  members: readonly EventTeamMember[],
  { decks, auto }: OnlineDecks,
  { started, isLegal = () => true, skip = () => false }: FillOptions,
): DeckFill {
  const result: DeckFill = { members: [...members], picked: [], filled: [], kept: [], refused: [] };
  const done = new Set<string>();
  const autoText = ({ handle, deck, slot }: OnlineDecks['auto'][number]) =>
    `@${handle} → “${deck}” ${slot ? `(Deck ${slot})` : '(newest build)'}`;
  members.forEach((member, at) => {
    const handle = canonHandle(member.handle ?? '');
    if (started || !handle || member.deck?.length || done.has(handle)) return;
    const chosen = auto.find((item) => canonHandle(item.handle) === handle);
    if (!chosen && skip(handle)) return;
    const deck = decks?.find((item) => canonHandle(item.handle) === handle)?.deck;
    const combos = filledCombos(deck?.combos);
    if (!deck || combos.length === 0) return;
    done.add(handle);
    const text = chosen ? autoText(chosen) : `@${handle} → “${deck.name}”`;
    if (!isLegal(combos)) return void result.refused.push(text);
    result.members[at] = { ...member, deck: combos };
    result[chosen ? 'picked' : 'filled'].push(text);
  });
  result.kept = auto.filter((item) => !done.has(canonHandle(item.handle))).map(autoText);
  return result;
}

export function deckFillText({ picked, filled, kept, refused }: DeckFill, label: string): string {
  const list = (items: string[]) => items.join(', ');
  return [
    picked.length > 0 &&
      ` No deck picked online — one of their saved decks was used: ${list(picked)} — now on ${label} (Edit to change; they were told).`,
    filled.length > 0 && ` Their deck from online: ${list(filled)} — now on ${label}.`,
    kept.length > 0 &&
      ` No deck picked online — the server chose ${list(kept)}, but ${label} keeps its own deck (Edit to change).`,
    refused.length > 0 && ` ${list(refused)} repeats a part — set their deck at the desk (Edit).`,
  ]
    .filter(Boolean)
    .join('');
}
