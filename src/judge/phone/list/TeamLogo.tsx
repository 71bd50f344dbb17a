import { useState } from 'react';
import { IMAGE_BASE_URL } from '../../../config';
import { tileStyle } from '../../../kit/style/styleTokens';
import { imageUrl } from '../../../shared/imageRef';
import { initialsOf } from '../../../shared/initialsOf';

/** Pictures that a phone without internet could not load: it doesn't wait for them again. */
const failed = new Set<string>();

const radiusFor = (size: number) => `var(--radius-${size <= 20 ? 'sm' : size <= 32 ? 'md' : 'lg'})`;

type TeamLogoProps = { name: string; logo?: string; size: number; initials?: boolean };

/** A team's mark: its picture, or else its initials, unless they would be too small to read. */
export function TeamLogo({ name, logo, size, initials = true }: TeamLogoProps) {
  const url = imageUrl(logo, IMAGE_BASE_URL);
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  const isShown = url !== undefined && url !== failedUrl && !failed.has(url);
  if (!isShown && !initials) return null;
  return (
    <span
      style={{
        ...tileStyle(size),
        border: '1px solid var(--line-strong)',
        borderRadius: radiusFor(size),
        background: 'var(--ink-500)',
        fontFamily: 'var(--font-display)',
        fontSize: Math.round(size * 0.38),
        fontWeight: 700,
      }}
    >
      {isShown ? (
        <img
          src={url}
          alt=""
          loading="lazy"
          style={{ width: '100%', height: '100%', objectFit: 'contain' }}
          onError={() => {
            failed.add(url);
            setFailedUrl(url);
          }}
        />
      ) : (
        <span aria-hidden>{initialsOf(name).toUpperCase()}</span>
      )}
    </span>
  );
}
