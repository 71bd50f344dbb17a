/*
 * Sends one member and one online deck through fillDecksPickedOnline, then checks both the
 * sentence from deckFillText and the members that come back. Where filled is unset, the member
 * must return unchanged.
 */
import { expect, test } from 'vitest';
import { deckFillText, fillDecksPickedOnline } from './memberDecks';

const combos = [{ system: 'BX', blade: 'Dran Sword' }];
/**
 * Written "Ben" here and "ben" in the decks, so the cases also rely on handles being compared in
 * canonical form.
 */
const ben = { mid: '1', name: 'Ben', handle: 'Ben' };
const decks = [{ handle: 'ben', deck: { id: 'd', name: 'Main', combos } }];
/**
 * An entry here moves a used deck from "filled" to "picked", and an unused one to "kept".
 */
const auto = [{ handle: 'ben', deck: 'Main', slot: 1 }];

test.each([
  { because: 'picked online', auto: [], text: /^ Their deck from online: @ben → “Main” — now on T7\.$/, filled: true },
  { because: 'chosen by the server', auto, text: /one of their saved decks was used: .*\(Deck 1\)/, filled: true },
  { because: 'the desk had set one', auto, member: { ...ben, deck: combos }, text: /T7 keeps its own deck/ },
  { because: 'after round 1 decks stay', auto, started: true, text: /T7 keeps its own deck/ },
  { because: 'it repeats a part', auto: [], illegal: true, text: /repeats a part — set their deck at the desk/ },
])('a deck from online: $because', ({ auto: chosen, member = ben, started = false, illegal, text, filled }) => {
  const fill = fillDecksPickedOnline([member], { decks, auto: chosen }, { started, isLegal: () => !illegal });
  expect(deckFillText(fill, 'T7')).toMatch(text);
  expect(fill.members).toEqual([filled ? { ...ben, deck: combos } : member]);
});
