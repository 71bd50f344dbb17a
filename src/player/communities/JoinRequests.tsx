import { useCallback } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { useChange } from '../../backend/client/useChange';
import { listCommunityMembers, setCommunityMember, type CommunityMember } from '../../backend/communities/communities';
import { fetchMyOrg } from '../../backend/communities/organizations';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { CommunityAvatar } from './CommunityAvatar';

type Person = CommunityMember & { orgId: string };

/** The server shows only its staff who waits for a community. Whoever runs one need not belong to it. */
async function readPeople(myCommunityId: string | null): Promise<Person[]> {
  if (!currentUserId()) return [];
  const orgIds = new Set([await fetchMyOrg(), myCommunityId].filter((id) => id !== null));
  const lists = await Promise.all(
    [...orgIds].map(async (orgId) => (await listCommunityMembers(orgId)).map((member) => ({ ...member, orgId }))),
  );
  return lists.flat();
}

export function JoinRequests({ myCommunityId }: { myCommunityId: string | null }) {
  const people = useRead(useCallback(() => readPeople(myCommunityId), [myCommunityId]));
  const { busy, refusal, change } = useChange(people);
  const waiting = people.data?.filter(({ status }) => status !== 'approved') ?? [];
  // Who has withdrawn is gone from the list, and that is what the refusal says.
  if (waiting.length === 0 && !refusal) return null;

  const answer = ({ orgId, handle }: Person, action: 'approve' | 'remove') => {
    const isOther = (person: Person) => person.orgId !== orgId || person.handle !== handle;
    const approved = (all: Person[]) => all.map((one) => (isOther(one) ? one : { ...one, status: 'approved' }));
    const isApproved = (person: Person) => !isOther(person) && person.status === 'approved';
    return change(() => setCommunityMember(orgId, handle, action), {
      of: handle,
      isDone: (all) => (action === 'approve' ? all.some(isApproved) : all.every(isOther)),
      shown: (all) => (action === 'approve' ? approved(all) : all.filter(isOther)),
      otherwise: 'That did not work',
    });
  };

  return (
    <Card title={`🛡 Join requests · ${waiting.length}`} padded={false} glow>
      <ReadTrouble read={people} />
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
            <Button size="sm" disabled={busy !== null} onClick={() => void answer(person, 'approve')}>
              Approve
            </Button>
            <Button size="sm" variant="ghost" disabled={busy !== null} onClick={() => void answer(person, 'remove')}>
              Decline
            </Button>
          </li>
        ))}
      </ul>
      {refusal && (
        <p
          role="alert"
          className="kvt-formnote kvt-formnote--error"
          style={{ margin: 0, padding: 'var(--space-3) var(--pad-card)' }}
        >
          {refusal.text}
        </p>
      )}
    </Card>
  );
}
