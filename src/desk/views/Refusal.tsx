/*
 * Shows a message as an alert, or nothing when the text is null or empty.
 */
import { errorTextStyle } from '../../kit/style/styleTokens';

/** Why the last press did nothing. */
export function Refusal({ text }: { text: string | null }) {
  return (
    text && (
      <p role="alert" style={{ ...errorTextStyle, marginTop: 'var(--space-3)', fontSize: 'var(--text-sm)' }}>
        {text}
      </p>
    )
  );
}
