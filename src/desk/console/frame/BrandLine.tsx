import { PUBLIC_SITE_URL } from '../../../config';
import { sectionLabelStyle } from '../../../kit/style/styleTokens';

/** The line over the title of every screen of the console. */
export function BrandLine({ consoleName }: { consoleName: string }) {
  return (
    <div style={{ ...sectionLabelStyle, color: 'var(--accent-text)' }}>
      {PUBLIC_SITE_URL ? (
        <a href={PUBLIC_SITE_URL} title={`Back to ${new URL(PUBLIC_SITE_URL).host}`} style={{ color: 'inherit' }}>
          Korvanta
        </a>
      ) : (
        'Korvanta'
      )}
      {` · ${consoleName}`}
    </div>
  );
}
