import { errorMessageText } from '../../shared/errorMessage';
import { OFFLINE } from './request';

/** What a player reads when something could not be saved. */
export function refusalText(error: unknown, otherwise = 'Something went wrong'): string {
  const text = errorMessageText(error);
  return text === OFFLINE ? "Couldn't reach Korvanta — check your connection and try again." : (text ?? otherwise);
}
