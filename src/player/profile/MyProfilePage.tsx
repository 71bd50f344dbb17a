/*
 * Brings three reads together: the player's account, the public profile that hangs on the
 * account's handle, and the community. The account decides what is shown: a loading line, the
 * editor or the profile card. Saving puts the new account straight into the read, so card and
 * handle follow without another request. The events and the card for running one stand beside or
 * below.
 */
import { useCallback, useState } from 'react';
import { fetchMyCommunity } from '../../backend/communities/communities';
import { fetchMyPlayerAccount, peekMyPlayerAccount } from '../../backend/players/myAccount';
import { fetchPublicProfile } from '../../backend/players/publicProfile';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { PLAYER_SHEET } from '../app/playerSheet';
import { FindEventsList } from '../events/FindEventsList';
import { ProfileCard } from './ProfileCard';
import { ProfileEditor } from './ProfileEditor';
import { RunEventCard } from './RunEventCard';
import { useLeaveQuestion } from './useLeaveQuestion';

/**
 * In a narrow window the blocks simply follow each other. In a wide one the events take the second
 * column over both rows, and the card for running an event moves up under the profile.
 */
const SHEET = `
.kvt-mypage { display: grid; gap: var(--space-4); align-items: start; }
/* Beside a long list of events, not below it. */
@media (min-width: 900px) {
  .kvt-mypage { grid-template: auto 1fr / minmax(0, 1.5fr) minmax(0, 1fr); }
  .kvt-mypage__events { grid-area: 1 / 2 / span 2; }
}
`;

type MyProfilePageProps = { onHostEvent: () => void; onOpenBoard: (eventId: string) => void };

/** What the console shows to a player: who they are, what is on next, and how to run something. */
export default function MyProfilePage({ onHostEvent, onOpenBoard }: MyProfilePageProps) {
  injectStyleOnce('kvt-player-style', PLAYER_SHEET);
  injectStyleOnce('kvt-mypage-style', SHEET);
  // The initializer runs on the first render only, so the account known at that time is the
  // starting value for the read below.
  const [known] = useState(peekMyPlayerAccount);
  const account = useRead(fetchMyPlayerAccount, known);
  const handle = account.data?.handle ?? null;
  // Without a handle this resolves to null instead of asking the server. The callback changes with
  // the handle, so the profile belongs to the account as it is now, also after a rename.
  const profile = useRead(useCallback(async () => (handle ? fetchPublicProfile(handle) : null), [handle]));
  const community = useRead(fetchMyCommunity);
  const [isEditing, setEditing] = useState(false);
  // Only the Back button goes through the question. The editor's onDone ends editing directly.
  const { leave, setChanged } = useLeaveQuestion(() => setEditing(false));

  // Three states: undefined has not been read yet, null opens the editor at once and without a
  // Back button, and an account shows the card unless it is being edited.
  const me = account.data;
  // Stats stay null until the profile is there, and a profile without stats gives an empty object,
  // so the card can tell the two apart. The events are hidden while the editor is open.
  return (
    <div className="kvt-mypage">
      <div className="bx-stack">
        <ReadTrouble read={account} />
        {me === undefined && account.isReading && <p className="kvt-empty">Loading your profile…</p>}
        {me === null || (me && isEditing) ? (
          <Card
            title="Edit profile"
            action={
              me && (
                <Button size="sm" variant="ghost" onClick={leave}>
                  ← Back
                </Button>
              )
            }
          >
            <ProfileEditor
              onChanged={setChanged}
              onSaved={(saved) => account.setData(() => saved)}
              onDone={() => setEditing(false)}
            />
          </Card>
        ) : (
          me && (
            <ProfileCard
              account={me}
              stats={profile.data ? (profile.data.stats ?? {}) : null}
              results={profile.data?.results ?? []}
              community={community.data ?? null}
              onEdit={() => setEditing(true)}
              trouble={<ReadTrouble read={profile} text="Couldn't read your results — check your connection." />}
            />
          )
        )}
      </div>
      {me && !isEditing && (
        <div className="kvt-mypage__events">
          <FindEventsList onOpenBoard={onOpenBoard} />
        </div>
      )}
      <RunEventCard onHostEvent={onHostEvent} />
    </div>
  );
}
