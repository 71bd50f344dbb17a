/*
 * Draws the notice in one of two strengths, chosen by its kind, with a button that hands the
 * decision to keep the old handle back to the caller.
 */
import { noticeBoxStyle, textButtonStyle } from '../../kit/style/styleTokens';
import type { HandleChangeExplanation } from './handleRules';

/**
 * The handle comes without its "@", which the button adds. The notice's lines serve as React keys,
 * so no two may be alike.
 */
type HandleChangeNoticeProps = { notice: HandleChangeExplanation; keep: string; onKeep: () => void };

/** What saving the typed handle will do, and the way back to the one that is saved. */
export function HandleChangeNotice({ notice, keep, onKeep }: HandleChangeNoticeProps) {
  // A capped notice is an alert, which screen readers announce at once; other kinds are a status,
  // which waits its turn.
  const isCapped = notice.kind === 'capped';
  return (
    <div
      role={isCapped ? 'alert' : 'status'}
      className="bx-stack bx-stack--tight"
      style={{
        ...noticeBoxStyle,
        borderColor: isCapped ? 'var(--blade)' : 'var(--accent-line)',
        background: isCapped ? 'var(--blade-soft)' : 'var(--accent-soft)',
      }}
    >
      <strong>
        {isCapped ? '⛔' : '⚠️'} {notice.title}
      </strong>
      {notice.lines.map((line) => (
        <p key={line} className="bx-hint">
          {line}
        </p>
      ))}
      <button type="button" style={{ ...textButtonStyle, alignSelf: 'flex-start', padding: 0 }} onClick={onKeep}>
        Keep @{keep}
      </button>
    </div>
  );
}
