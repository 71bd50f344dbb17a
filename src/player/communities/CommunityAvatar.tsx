import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { auraPalette } from '../../kit/people/auraPalette';

type CommunityAvatarProps = {
  src?: string | null;
  name: string;
  /** A player's own colour; a community has none. */
  aura?: string | null;
  size: number;
  /** The ring of who has no colour. */
  ring: string;
};

export function CommunityAvatar({ src, name, aura, size, ring }: CommunityAvatarProps) {
  if (auraPalette(aura)) return <AuraAvatar src={src} name={name} aura={aura} size={size} />;
  return (
    <span style={{ display: 'flex', flex: 'none', borderRadius: '50%', boxShadow: `0 0 0 2px ${ring}` }}>
      <AuraAvatar src={src} name={name} size={size} />
    </span>
  );
}
