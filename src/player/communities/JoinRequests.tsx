import { useCallback, useState } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { listCommunityMembers, setCommunityMember, type CommunityMember } from '../../backend/communities/communities';
import { fetchMyOrg } from '../../backend/communities/organizations';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { errorMessage } from '../../shared/errorMessage';
import { CommunityAvatar } from './CommunityAvatar';

type Request = CommunityMember & { orgId: string };

/** The server shows only its staff who waits for a community. Whoever runs one need not belong to it. */
async function readRequests(myCommunityId: string | null): Promise<Request[]> {
  if (!currentUserId()) return [];
  const orgIds = new Set([await fetchMyOrg(), myCommunityId].filter((id) => id !== null));
  const lists = await Promise.all(
    [...orgIds].map(async (orgId) => (await listCommunityMembers(orgId)).map((member) => ({ ...member, orgId }))),
  );
  return lists.flat().filter(({ status }) => status !== 'approved');
}

export function JoinRequests({ myCommunityId }: { myCommunityId: string | null }) {
  const requests = useRead(useCallback(() => readRequests(myCommunityId), [myCommunityId]));
  const [busy, setBusy] = useState<string | null>(null);
  const [error, setError] = useState('');
  const waiting = requests.data ?? [];
  if (waiting.length === 0) return null;

  async function answer({ orgId, handle }: Request, action: 'approve' | 'remove') {
    setBusy(handle);
    setError('');
    try {
      await setCommunityMember(orgId, handle, action);
      await requests.reload();
    } catch (reason) {
      setError(errorMessage(reason));
    }
    setBusy(null);
  }

  return (
    <Card title={`🛡 Join requests · ${waiting.length}`} padded={false} glow>
      <ReadTrouble read={requests} />
      <ul className="kvt-list">
        {waiting.map((person) => (
          <li key={person.orgId + person.handle} className="kvt-line">
            <CommunityAvatar
              src={person.avatarUrl}
              name={person.displayName}
              aura={person.auraColor}
              size={36}
              ring="transparent"
            />
            <span className="kvt-line__text">
              <span className="kvt-line__name">{person.displayName}</span>
              <span className="kvt-line__note">@{person.handle}</span>
            </span>
            <Button size="sm" disabled={busy === person.handle} onClick={() => void answer(person, 'approve')}>
              Approve
            </Button>
            <Button
              size="sm"
              variant="ghost"
              disabled={busy === person.handle}
              onClick={() => void answer(person, 'remove')}
            >
              Decline
            </Button>
          </li>
        ))}
      </ul>
      {error && (
        <p
          role="alert"
          className="kvt-formnote kvt-formnote--error"
          style={{ margin: 0, padding: 'var(--space-3) var(--pad-card)' }}
        >
          {error}
        </p>
      )}
    </Card>
  );
}
