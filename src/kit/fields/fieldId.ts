/** Binds a label to its field where the caller gives no id: "Player name" is "bx-player-name". */
export function fieldId(prefix: string, label: string | undefined): string | undefined {
  return label ? prefix + label.toLowerCase().replace(/\s+/g, '-') : undefined;
}
