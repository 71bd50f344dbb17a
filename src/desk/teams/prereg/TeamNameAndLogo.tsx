/*
 * Lets staff edit a team's name and, for admins, its logo. Each field types into its own draft,
 * and nothing reaches the caller until its button is pressed, so renaming never sends an unsaved
 * logo. The buttons compare the trimmed draft with the team as passed in and stay disabled while
 * nothing would change.
 */
import { uploadImage } from '../../../backend/client/uploads';
import type { StaffTeamView } from '../../../backend/teams/teamRegistrations';
import { Button } from '../../../kit/controls/Button';
import { ImageUrlField } from '../../../kit/fields/ImageUrlField';
import { TextField } from '../../../kit/fields/TextField';
import { useDraftFromProp } from '../../../kit/hooks/useDraftFromProp';
import { noticeBoxStyle, subheadStyle } from '../../../kit/style/styleTokens';

type TeamNameAndLogoProps = {
  team: StaffTeamView['team'];
  /** Who is no admin may change the name only. */
  admin: boolean;
  busy: boolean;
  onRename: (name: string) => void;
  onLogo: (logoUrl: string | null) => void;
};

export function TeamNameAndLogo({ team, admin, busy, onRename, onLogo }: TeamNameAndLogoProps) {
  const [name, setName] = useDraftFromProp(team.name);
  const [logo, setLogo] = useDraftFromProp(team.logoUrl ?? '');
  // Trimmed before it is compared and sent: a name of blanks only, or one that differs just by
  // outer spaces, can't be submitted.
  const newName = name.trim();
  // An emptied field becomes null, the value onLogo takes for no logo. For a team whose logoUrl is
  // null, an empty field compares as null === null and Save logo stays disabled.
  const newLogo = logo.trim() || null;
  return (
    <section className="bx-stack bx-stack--tight" style={noticeBoxStyle}>
      <h4 style={subheadStyle}>{admin ? 'Admin · name and logo' : "Your community's team · name"}</h4>
      <TextField label="Team name" maxLength={40} value={name} onChange={(event) => setName(event.target.value)} />
      <div>
        <Button
          size="sm"
          variant="secondary"
          disabled={busy || !newName || newName === team.name}
          onClick={() => onRename(newName)}
        >
          Rename
        </Button>
      </div>
      {admin ? (
        <>
          <ImageUrlField label="Logo" folder="teams" value={logo} uploadImage={uploadImage} onChange={setLogo} />
          <div>
            <Button
              size="sm"
              variant="secondary"
              disabled={busy || newLogo === team.logoUrl}
              onClick={() => onLogo(newLogo)}
            >
              Save logo
            </Button>
          </div>
          {team.logoFollowsOrg && <p className="bx-hint">Its logo follows its community until you set another.</p>}
        </>
      ) : (
        <p className="bx-hint">The team page link stays the same. Only an admin changes the logo.</p>
      )}
    </section>
  );
}
