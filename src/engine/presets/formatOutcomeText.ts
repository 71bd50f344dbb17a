/** How a round robin ends. */
export function formatOutcomeText(brackets: number, ko: boolean, koSize: number): string {
  // The knockout is tested first, so 3 brackets with `ko` true still get the knockout sentence,
  // without a word about brackets.
  if (ko) {
    return `The top ${koSize} go on to a single-elimination knockout (byes for the top seeds if fewer qualify); the final decides the champion, and everyone else places by the round-robin standings.`;
  }
  if (brackets > 1) {
    return `${brackets} brackets: every bracket winner places above every runner-up, and so on; inside a band, win % then point difference per match. The overall 1st is the champion.`;
  }
  // A count of 0 or less ends here too.
  return 'One bracket: the table decides — 1st is the champion and every place follows the table.';
}
