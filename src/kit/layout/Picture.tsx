import { useState, type ImgHTMLAttributes, type ReactNode } from 'react';

type PictureProps = Omit<ImgHTMLAttributes<HTMLImageElement>, 'src' | 'onError'> & {
  src: string | null | undefined;
  /** What stands in for it. */
  fallback?: ReactNode;
};

/** A picture from the network. On a hall's Wi-Fi some never arrive, and a broken frame says nothing. */
export function Picture({ src, fallback = null, alt = '', ...rest }: PictureProps) {
  const [failed, setFailed] = useState<string | null>(null);
  if (!src || src === failed) return fallback;
  return <img {...rest} src={src} alt={alt} onError={() => setFailed(src)} />;
}
