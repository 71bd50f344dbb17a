import { useState } from 'react';
import { parseRpcErrorCode } from '../../backend/client/backendErrors';
import { refusalText } from '../../backend/client/refusalText';
import { joinCommunity, leaveCommunity, type MyCommunity } from '../../backend/communities/communities';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { errorMessage } from '../../shared/errorMessage';
import type { CommunityPageData } from './communityPageData';

type JoinCommunityButtonProps = {
  org: Pick<CommunityPageData['org'], 'id' | 'name' | 'join_policy'>;
  mine: MyCommunity | null;
  onChanged: () => Promise<void>;
};

/** Join, apply, change over or leave: a player stands for one community at a time. */
export function JoinCommunityButton({ org, mine, onChanged }: JoinCommunityButtonProps) {
  const [isBusy, setBusy] = useState(false);
  const [message, setMessage] = useState('');
  /** The community that has to be left first. */
  const [otherName, setOtherName] = useState<string | null>(null);
  const [isLeaving, setLeaving] = useState(false);
  const here = mine?.orgId === org.id ? mine : null;
  const isMember = here?.status === 'approved';

  // What was said of an application is no longer true once the organizer has answered it.
  const [knownStatus, setKnownStatus] = useState(here?.status);
  if (here?.status !== knownStatus) {
    setKnownStatus(here?.status);
    if (knownStatus) setMessage('');
  }

  async function run(work: () => Promise<void>) {
    setBusy(true);
    setMessage('');
    await work().catch((error: unknown) => setMessage(refusalText(error)));
    setBusy(false);
  }

  const join = (leaveOther: boolean) =>
    run(async () => {
      try {
        const status = await joinCommunity(org.id, leaveOther);
        setMessage(status === 'approved' ? 'Joined ✓' : 'Applied — pending approval');
        setOtherName(null);
      } catch (error) {
        const { code, detail } = parseRpcErrorCode(error);
        if (code === 'already_member') return setOtherName(detail);
        if (!/profile first/i.test(errorMessage(error))) throw error;
        return setMessage('Make your Didovo ZE first — open the Profile tab to create one.');
      }
      await onChanged();
    });

  const leave = () =>
    run(async () => {
      await leaveCommunity(org.id);
      setLeaving(false);
      await onChanged();
    });

  const note = message && (
    <output className="bx-hint" style={{ width: '100%' }}>
      {message}
    </output>
  );

  if (otherName !== null) {
    return (
      <div className="kvt-ask">
        <p>
          You currently represent <strong>{otherName}</strong>. Leave it and join {org.name}?
        </p>
        {note}
        <div className="bx-row">
          <Button size="sm" disabled={isBusy} onClick={() => void join(true)}>
            {isBusy ? '…' : `Switch to ${org.name}`}
          </Button>
          <Button size="sm" variant="ghost" disabled={isBusy} onClick={() => setOtherName(null)}>
            Stay in {otherName}
          </Button>
        </div>
      </div>
    );
  }
  if (isLeaving && here) {
    return (
      <div className="kvt-ask">
        <p>
          <strong>{isMember ? `Leave ${org.name}?` : `Cancel your application to ${org.name}?`}</strong>{' '}
          {isMember && "You'll come off its leaderboard and stop earning its season points."}
        </p>
        {note}
        <div className="bx-row">
          <Button size="sm" disabled={isBusy} onClick={() => setLeaving(false)}>
            Stay
          </Button>
          <Button size="sm" variant="ghost" disabled={isBusy} onClick={() => void leave()}>
            {isBusy ? '…' : isMember ? 'Yes, leave' : 'Yes, cancel'}
          </Button>
        </div>
      </div>
    );
  }
  return (
    <>
      {here ? (
        <>
          {isMember ? <Badge tone="win">Member</Badge> : <Badge>Applied · pending</Badge>}
          <Button size="sm" variant="ghost" onClick={() => setLeaving(true)}>
            {isMember ? 'Leave' : 'Cancel application'}
          </Button>
        </>
      ) : (
        <Button size="sm" disabled={isBusy} onClick={() => void join(false)}>
          {isBusy ? '…' : org.join_policy === 'open' ? 'Join community' : 'Apply to join'}
        </Button>
      )}
      {note}
    </>
  );
}
