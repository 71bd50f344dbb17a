/*
 * Offers a player's public page link to the device's share sheet, then to the clipboard, and at
 * last in a read-only prompt, each step running only when the one before could not do it.
 */
import { useState } from 'react';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import { API_BASE_URL } from '../../config';
import { promptText } from '../../kit/dialogs/promptText';

const COPIED_MS = 2000;

/** Hands on the link to the player's public page: through the phone's share sheet, else by copying it. */
export function useShareProfile({ handle, displayName }: PlayerAccount) {
  const [isCopied, setCopied] = useState(false);

  async function share() {
    const url = `${API_BASE_URL}/u/${encodeURIComponent(handle)}`;
    if (typeof navigator.share === 'function') {
      try {
        // Without the await, a rejected share would skip the catch below.
        return await navigator.share({ title: `${displayName} on Korvanta`, url });
      } catch (error) {
        // Closing the sheet is a choice, so nothing is copied then; other errors go on to the
        // clipboard.
        if (error instanceof DOMException && error.name === 'AbortError') return;
      }
    }
    try {
      await navigator.clipboard.writeText(url);
      setCopied(true);
      setTimeout(() => setCopied(false), COPIED_MS);
    } catch {
      promptText('Copy your profile link:', url, () => {}, { readOnly: true });
    }
  }

  return { isCopied, share };
}
