/** Eight base-36 characters: every desk derives the same draw from them. */
export function randomDrawId(random: () => number): string {
  return Array.from({ length: 8 }, () => Math.floor(random() * 36).toString(36)).join('');
}
