import type { ComponentProps } from 'react';
import { blockLabelStyle, textInputStyle } from '../kit/styleTokens';

/** A text of several lines. */
export function TextAreaField({ label, ...rest }: ComponentProps<'textarea'> & { label: string }) {
  return (
    <label>
      <span style={blockLabelStyle}>{label}</span>
      <textarea {...rest} style={{ ...textInputStyle, padding: '10px 13px', lineHeight: 1.5, resize: 'vertical' }} />
    </label>
  );
}
