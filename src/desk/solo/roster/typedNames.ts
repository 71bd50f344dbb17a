import { canonHandle } from '../../../shared/canonHandle';
import { withSoundTexts } from '../../../shared/soundText';
import { normalizeName, splitNameList, stripAt } from '../../../shared/texts';

/** Direction marks and joints that messengers and spreadsheets leave around a name. What joins emoji stays. */
const INVISIBLE = /[\u200B\u200E\u200F\u202A-\u202E\u2060\u2066-\u2069\uFEFF]/g;

/** One line without what nobody sees; a tab inside a name becomes a blank. */
export function cleanName(text: string): string {
  return withSoundTexts(text).replace(INVISIBLE, '').replace(/\s+/g, ' ').trim();
}

/** "@" alone names nobody. */
export const holdsName = (text: string) => /[^@\s]/.test(text);

export type PastedItem = {
  /** From 1. */
  line: number;
  /** As typed: what a player account is looked up by. */
  input: string;
  /** Empty when the item leaves none. */
  name: string;
};

/** The names of a pasted list, divided by lines or commas, each once. */
export function readPastedList(text: string): PastedItem[] {
  const known = new Set<string>();
  return text.split(/\r\n|[\n\r\u2028]/).flatMap((line, index) =>
    splitNameList(cleanName(line)).flatMap((input) => {
      const item = { line: index + 1, input, name: holdsName(input) ? stripAt(input) : '' };
      const key = input.toLowerCase();
      if (item.name && known.has(key)) return [];
      known.add(key);
      return [item];
    }),
  );
}

/** How many items of a pasted list are left out, as they stand in it before. */
export function countRepeats(text: string): number {
  return text.split(/[\n\r\u2028,]/).filter(cleanName).length - readPastedList(text).length;
}

const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** A first name in a list is often a stranger's handle: only "@ben" or the whole profile name means that player. */
export function meansAccount(input: string, profileName: string | null): boolean {
  return input.startsWith('@') || plain(normalizeName(input)) === plain(normalizeName(profileName ?? ''));
}

type Named = { displayName: string; handle: string };

/** Whether a search for the text finds the player; "@ana" is nobody but Ana. */
export function isNamed(typed: string, { displayName, handle }: Named): boolean {
  if (typed.startsWith('@')) return canonHandle(typed) === canonHandle(handle);
  return [displayName, handle].some((text) => plain(text).includes(plain(typed)));
}

/** "Ana" may mean Ana Silva or @ana_s, but not Hana, in whose name it stands by chance. */
export function mayMean(typed: string, { displayName, handle }: Named): boolean {
  const lettersBefore = [displayName, handle].flatMap((text) =>
    plain(text)
      .split(plain(typed))
      .slice(0, -1)
      .map((before) => before.at(-1) ?? ''),
  );
  // Without any, the player was found another way, by a former handle.
  return lettersBefore.length === 0 || lettersBefore.some((letter) => !/[a-z0-9]/.test(letter));
}

/**
 * Typed text that is looked up at once instead of being taken as a name: "@ana" or "KVT-7K2M". Without the dash it
 * needs a digit, since Kvtomir is a name.
 */
export function isAccountLookup(text: string): boolean {
  return text.startsWith('@') || /^kvt(?:[-\s]|(?=[a-z]*\d))[a-z0-9]{4}$/i.test(text);
}

/** What the QR code on a player's phone says. */
export function isCheckinCode(text: string): boolean {
  return /^kvt[-\s]?[a-z0-9]{4,8}$/i.test(text);
}
