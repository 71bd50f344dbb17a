/*
 * Puts the profile editor into a full sheet. Closing the sheet goes through the leave question,
 * which the editor keeps told of changes, while the editor's own onDone closes directly.
 */
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import { FullSheet } from '../app/FullSheet';
import { ProfileEditor } from './ProfileEditor';
import { useLeaveQuestion } from './useLeaveQuestion';

type EditProfileSheetProps = { onSaved: (account: PlayerAccount) => void; onClose: () => void };

export default function EditProfileSheet({ onSaved, onClose }: EditProfileSheetProps) {
  const { leave, setChanged } = useLeaveQuestion(onClose);
  return (
    <FullSheet title="Edit profile" onClose={leave}>
      <ProfileEditor beyPicker onChanged={setChanged} onSaved={onSaved} onDone={onClose} />
    </FullSheet>
  );
}
