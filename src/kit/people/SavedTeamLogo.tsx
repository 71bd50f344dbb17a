import { Avatar } from './Avatar';

type SavedTeamLogoProps = { url: string | null | undefined; name: string; size?: number; title?: string };

/** The logo of a team or community on the server, or its initials. Its name stands beside it. */
export const SavedTeamLogo = ({ url, name, size = 28, title }: SavedTeamLogoProps) => (
  <Avatar src={url} name={name} alt="" size={size} title={title} style={{ borderRadius: Math.round(size * 0.22) }} />
);
