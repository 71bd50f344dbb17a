/*
 * Holds the made-up people of the demo and builds their decks. deckOf joins each blade with the
 * ratchet and bit at the same position. spareDeckOf picks blades that the first deck lacks and
 * passes them to deckOf with a second set of ratchets and bits. The choice is fixed by the order
 * of PLAYERS, so moving or adding people can change spare decks.
 */
import type { EntryDeck } from '../../../src/engine/model/event';

/** Name, colour, motto, and the blades of the first deck. */
export const PLAYERS: [name: string, aura: string, tagline: string, blades: string[]][] = [
  ['Mika Sato', '#3FA7FF', 'Let it rip, then let it spin', ['Wizard Rod', 'Phoenix Wing', 'Shark Edge']],
  ['Noor Haddad', '#FF5C5C', 'Xtreme or nothing', ['Cobalt Dragoon', 'Dran Buster', 'Hells Chain']],
  ['Leo Brandt', '#F5B524', 'Wins by half a spin', ['Silver Wolf', 'Knight Shield', 'Wizard Arrow']],
  ['Ines Duarte', '#4CD07D', 'Harbour born', ['Tyranno Beat', 'Unicorn Sting', 'Leon Claw']],
  ['Tomasz Zielinski', '#B07CFF', 'Calm hands', ['Wizard Rod', 'Hells Scythe', 'Rhino Horn']],
  ['Priya Nair', '#FF9F43', 'Burst finisher', ['Dran Sword', 'Shark Edge', 'Weiss Tiger']],
  ['Oskar Lind', '#2ED9C3', 'Here for the rematch', ['Phoenix Rudder', 'Cobalt Drake', 'Sphinx Cowl']],
  ['Amara Okafor', '#FF6FB5', 'Three beys, one plan', ['Impact Drake', 'Ghost Circle', 'Golem Rock']],
  ['Jun Park', '#8AA0B6', 'Counting rotations', ['Silver Wolf', 'Phoenix Wing', 'Viper Tail']],
  ['Sofia Rossi', '#3FA7FF', 'Never the same deck twice', ['Samurai Saber', 'Whale Wave', 'Knight Mail']],
  ['Ben Carter', '#4CD07D', 'Dad of two bladers', ['Dran Dagger', 'Bear Scratch', 'Black Shell']],
  ['Lucía Fernández de la Vega', '#F5B524', 'Long name, short matches', ['Leon Crest', 'Dran Buster', 'Wyvern Gale']],
  ['Emil Novak', '#FF5C5C', 'First season', ['Knight Lance', 'Shinobi Shadow', 'Talon Ptera']],
  ['Yara Santos', '#B07CFF', 'Practice at six', ['Crimson Garuda', 'Hells Hammer', 'Scorpio Spear']],
  ['Finn Kelly', '#2ED9C3', 'Stamina believer', ['Wizard Arrow', 'Clock Mirage', 'Mummy Curse']],
  ['Hana Kim', '#FF9F43', 'Just one more round', ['Meteor Dragoon', 'Shark Scale', 'Tyranno Roar']],
];
/**
 * Counted from the top of PLAYERS; the last four enter no event that is stored with this number.
 */
export const COMPETED = 12;
const RATCHETS_AND_BITS = [
  ['3-60', 'Flat'],
  ['9-60', 'Ball'],
  ['5-60', 'Rush'],
];
/** A player owns each part once. */
const SPARE_RATCHETS_AND_BITS = [
  ['4-80', 'Point'],
  ['1-60', 'Taper'],
  ['7-60', 'Orb'],
];
/**
 * Each blade once, in order of first appearance: 48 entries give 42 blades.
 */
const BLADES = [...new Set(PLAYERS.flatMap(([, , , blades]) => blades))];

/**
 * First name only, without accents: 'Lucía' is split into letters and marks by NFD, \W drops the
 * mark, and 'lucia' remains. First names in PLAYERS must therefore differ.
 */
export const handleOf = (name: string) => name.split(' ')[0]!.normalize('NFD').replace(/\W/g, '').toLowerCase();

/**
 * Takes at most as many blades as there are pairs, three in both lists here; a further one would
 * find no pair and throw.
 */
export function deckOf(name: string, blades: string[], ratchetsAndBits = RATCHETS_AND_BITS): EntryDeck {
  const combos = blades.map((blade, at) => {
    const [ratchet, bit] = ratchetsAndBits[at]!;
    return { system: 'BX', blade, ratchet: ratchet!, bit: bit! };
  });
  return { name, combos };
}

/** Shares no part with the first deck, so that a player can enter both. */
export function spareDeckOf(blades: string[]): EntryDeck {
  const others = BLADES.filter((blade) => !blades.includes(blade));
  // The first blade must be one from PLAYERS; for an unknown one indexOf gives -1 and the pick can
  // come out undefined.
  const start = BLADES.indexOf(blades[0]!);
  // The first player starts at 0 and, with their own three taken out, gets Cobalt Dragoon, Unicorn
  // Sting and Cobalt Drake. The last starts at 39 of 39 others and wraps round to 0. The steps
  // keep the three picks apart.
  const spare = [0, 7, 14].map((step) => others[(start + step) % others.length]!);
  return deckOf('Spare', spare, SPARE_RATCHETS_AND_BITS);
}
