/** Cuts like `slice`, but never through an emoji: half of one is no valid text, and the database refuses it. */
export function cutText(text: string, max: number): string {
  return text.length <= max ? text : text.slice(0, max).replace(/[\uD800-\uDBFF]$/, '');
}
