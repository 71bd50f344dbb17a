import { capsLabelStyle } from '../kit/styleTokens';

/** The mark with the product's name under it, above the first screen of every face. */
export function BrandMark({ size }: { size: number }) {
  return (
    <span style={{ display: 'inline-flex', flexDirection: 'column', alignItems: 'center', gap: 'var(--space-3)' }}>
      <img src="/korvanta-mark.png" alt="Korvanta" width={size} height={size} />
      <span
        style={{
          ...capsLabelStyle,
          // The last letter's tracking would push the name off centre.
          marginRight: '-0.32em',
          color: 'var(--accent)',
          fontFamily: 'var(--font-display)',
          fontSize: 'var(--text-md)',
          fontWeight: 700,
          letterSpacing: '0.32em',
        }}
      >
        Korvanta
      </span>
    </span>
  );
}
