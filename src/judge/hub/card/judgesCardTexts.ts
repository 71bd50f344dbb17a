/*
 * Holds the wording for the judges' card, the alerts over the other tabs and the takeover dialogs,
 * as constants or as functions that fill in names and counts. Whether a text applies is decided by
 * the caller: the card tests its view first, so the functions with counts have no wording for
 * zero.
 */
import type { OtherLaptop } from '../panel/otherLaptops';
import type { JudgesView } from '../panel/startJudgesPanel';

/**
 * Returns only the word, not the number: 1 gives the singular, 0 or 3 the plural.
 */
const count = (n: number, one: string, many: string) => (n === 1 ? one : many);

/**
 * elsewhereText quotes these words, so a new label has to be changed there too.
 */
export const ORPHAN_BUTTON = 'Take over their judging here';
export const ADOPT_REFUSED =
  'Nothing from that laptop’s judges has reached this laptop recently — ask one of them to tap a score, then try again.';
/**
 * The line breaks inside the template are part of the message and separate its paragraphs in the
 * confirm dialog. Indenting those lines would put the spaces into the text.
 */
export const adoptQuestion = (name: string) =>
  `Take over judging for ${name}’s phone — and every phone set up with the same laptop?

Only do this if that laptop is OFF or has left the event, and on a laptop that stays awake (not a phone). Their phones keep scoring on THIS laptop with no re-scan, and the scores saved on them land here. If that laptop comes back, it takes its judges back by itself.

Have the judges check their scores: the last points may be missing until that laptop is back.`;

export const STALE_CONSOLE =
  '⚠️ An OUT-OF-DATE console (another laptop, tab or phone) has this event open. It can show wrong scores and overwrite the live feed — close it or reload it.';
export const OTHER_CONSOLE =
  'ℹ️ Another up-to-date console also has this event open. Judges score on whichever laptop’s QR they scanned — hand out the QR from ONE laptop only.';

/** What comes up over the other tabs. */
export const FLOATING = {
  orphan: (name: string) => `📱 ${name}’s phone lost its judging laptop — its scores are waiting on the phone.`,
  // The default applies only when why is undefined. A given why has to read on from the name,
  // since it is placed between the name and the dash.
  oldPage: ({ name, why = 'is scoring a team match on an out-of-date judge page' }: OldPage) =>
    `⚠️ ${name} ${why} — nothing was saved. Have them reload it or re-scan the judge QR.`,
  noKey: (name: string) =>
    `⚠️ ${name} tried to score without a valid key — open the Judges tab and have them re-scan the QR.`,
};
/**
 * Leaves out the null or undefined that the view may hold, so callers have to check oldPage before
 * they ask for a text.
 */
type OldPage = NonNullable<JudgesView['oldPage']>;

export const ORPHAN = (name: string) =>
  `📱 ${name}’s phone is set up with a laptop that is no longer on the event — its scores are waiting on the phone. If that laptop is off for good, run its judges from here: no re-scan, and their saved scores land here.`;
export const NO_KEY = (name: string) => `${name} tried to score without a valid key — ask them to scan this QR again.`;
export const OLD_PAGE = ({ name, why = 'scored a team match on an out-of-date judge page' }: OldPage) =>
  `⚠️ ${name} ${why} — nothing from it was saved. Have them reload the page or re-scan this QR (in the Korvanta app: close the app fully and reopen it first).`;

/**
 * Two situations share this function: with isOwnHub this laptop is judging as well and the judges
 * should move together; without it this laptop is the spare and its QR should stay unused.
 */
export function otherLaptopsText(laptops: OtherLaptop[], isOwnHub: boolean, ownLabel: string | null): string {
  const labels = laptops.map(({ label }) => `Laptop ${label}`).join(', ');
  if (isOwnHub) {
    return `⚠ Two laptops are judging this event: this one (${ownLabel ?? '—'}) and ${labels}. With no internet they never exchange scores — move every judge to ONE laptop (they scan its QR again).`;
  }
  // Adds up the judges of the other laptops. With 3 on laptop A and 2 on laptop B the text begins
  // "Laptop A, Laptop B are already the judging hub" and reports 5 judges connected.
  const judges = laptops.reduce((sum, laptop) => sum + laptop.judges, 0);
  return `⚠ ${labels} ${count(laptops.length, 'is', 'are')} already the judging hub for this event (${judges} ${count(judges, 'judge', 'judges')} connected). Do NOT hand out this laptop's QR — judges who scan it are split from that laptop, and with no internet the two never exchange scores. Keep this one as the spare.`;
}

export function elsewhereText(judges: number, isLongAbsent: boolean): string {
  // Here the number is part of each form: 1 gives "1 judge’s phone is", 4 gives "4 judges’ phones
  // are".
  const whose = count(judges, '1 judge’s phone is', `${judges} judges’ phones are`);
  // Starts with a space because it is joined straight onto the sentence before it; otherwise it is
  // empty and leaves no gap.
  const advice = isLongAbsent
    ? ' Some of those phones have not seen that laptop for 5+ minutes. If it won’t be back, have them scan THIS laptop’s QR, the same way they scanned the first one: scores saved on their phone send after the re-scan. If one of them still has scores waiting, “Take over their judging here” also appears once those reach this laptop — no re-scan needed then.'
    : '';
  return `${whose} set up with a DIFFERENT laptop’s QR — their scores land on that laptop.${advice}`;
}

export const adoptedText = (laptops: number) =>
  `✅ This laptop is also running judging for the phones of ${count(laptops, 'a laptop', `${laptops} laptops`)} that left. If one comes back, it takes its judges back by itself.`;

/**
 * Null gets no text, so nothing is claimed either way; testing it first keeps it from falling into
 * the warning for false.
 */
export const storageText = (isPersisted: boolean | null) =>
  isPersisted === null
    ? ''
    : isPersisted
      ? ' Storage: kept by Chrome ✓'
      : ' Chrome did not lock this site’s storage — keep disk space free and never clear browsing data during the event.';
