import { errorTextStyle } from '../kit/style/styleTokens';

/** Why something could not be done; nothing while all is well. */
export function ErrorLine({ children }: { children: string | null }) {
  if (!children) return null;
  return (
    <p role="alert" style={{ ...errorTextStyle, lineHeight: 1.5 }}>
      {children}
    </p>
  );
}
