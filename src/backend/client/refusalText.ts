import { errorMessageText } from '../../shared/errorMessage';
import { OFFLINE } from './request';

/** What a player reads when something could not be saved. */
export function refusalText(error: unknown, otherwise = 'Something went wrong'): string {
  const text = errorMessageText(error) ?? otherwise;
  if (text === OFFLINE) return "Couldn't reach Korvanta — check your connection and try again.";
  return /profile first/i.test(text) ? 'Make your Didovo ZE first — open the Profile tab to create one.' : text;
}
