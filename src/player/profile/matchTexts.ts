import type { MatchHistoryItem } from '../../backend/players/publicProfile';
import { RESULT_CHIPS } from '../../kit/style/styleTokens';

export const opponentOf = (match: MatchHistoryItem) => match.opponent_name || match.opponent_handle || '?';

/** A word that this page does not know reads as a draw. */
export const resultChip = ({ result }: MatchHistoryItem) =>
  Object.hasOwn(RESULT_CHIPS, result) ? RESULT_CHIPS[result] : RESULT_CHIPS.draw;

/** "Harbour Cup · Swiss" */
export const matchEventLine = ({ event_name, stage }: MatchHistoryItem) =>
  [event_name, stage && stage.charAt(0).toUpperCase() + stage.slice(1)].filter(Boolean).join(' · ');
