/*
 * Renders a labelled textarea that passes its remaining props on to the element.
 */
import type { ComponentProps } from 'react';
import { textInputStyle } from '../kit/style/styleTokens';

/** A text of several lines. */
export function TextAreaField({ label, ...rest }: ComponentProps<'textarea'> & { label: string }) {
  // The style stands after the spread, so it replaces one from the caller.
  return (
    <label>
      <span className="org-label">{label}</span>
      <textarea {...rest} style={{ ...textInputStyle, padding: '10px 13px', lineHeight: 1.5, resize: 'vertical' }} />
    </label>
  );
}
