/*
 * Shows how the player stands with one community and carries out joining, applying, switching and
 * leaving. Joining and leaving both go through `change`, which gets the request, a test for
 * whether it holds, and the membership to show. A first join is sent without leaving anything. If
 * the server answers that the player belongs elsewhere, the question about switching opens, and
 * its yes sends the join again with `leaveOther` set.
 */
import { useState } from 'react';
import { parseRpcErrorCode } from '../../backend/client/backendErrors';
import { useChange } from '../../backend/client/useChange';
import { joinCommunity, leaveCommunity, type MyCommunity } from '../../backend/communities/communities';
import { Button } from '../../kit/controls/Button';
import type { Read } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import type { CommunityPageData } from './communityPageData';

/**
 * Tested twice: in `join` it opens the question about switching, and further down it keeps this
 * refusal from being shown as an error as well.
 */
const ALREADY_MEMBER = 'already_member';

type JoinCommunityButtonProps = {
  org: CommunityPageData['org'];
  community: Read<MyCommunity | null>;
  onChanged: () => Promise<unknown>;
};

/** Join, apply, change over or leave: a player stands for one community at a time. */
export function JoinCommunityButton({ org, community, onChanged }: JoinCommunityButtonProps) {
  const { data: mine, busy, refusal, change } = useChange(community);
  // Tells a join made here from a membership that was there before, so that a long-standing member
  // is not told "Joined ✓".
  const [hasJoined, setJoined] = useState(false);
  /** The community that has to be left first. */
  const [otherName, setOtherName] = useState<string | null>(null);
  const [isLeaving, setLeaving] = useState(false);
  const isBusy = busy !== null;
  // Null while the membership is unread, when there is none, and when it is with another
  // community. An application counts as being here too; the status tells the two apart.
  const here = mine?.orgId === org.id ? mine : null;
  const isMember = here?.status === 'approved';

  async function join(leaveOther: boolean) {
    const { id: orgId, name, slug } = org;
    // Both are filled inside `work` and read outside it. They are local to the call, so a second
    // attempt starts from null again.
    let status: string | null = null;
    let other: string | null = null;
    const work = async () => {
      try {
        status = await joinCommunity(orgId, leaveOther);
      } catch (error) {
        const { code, detail } = parseRpcErrorCode(error);
        if (code === ALREADY_MEMBER) other = detail;
        // Thrown on so that `change` learns of the failure. Swallowed here, a refused join would
        // look like a request that went through.
        throw error;
      }
    };
    setLeaving(false);
    const isIn = await change(work, {
      of: orgId,
      isDone: (now) => now?.orgId === orgId,
      // Without a status the empty string stands in. It is not "approved", so the player appears
      // as an applicant and not as a member.
      shown: () => ({ orgId, name, slug, status: status ?? '', logoUrl: null, tag: null, accent: null }),
      otherwise: 'Could not join',
    });
    setJoined(isIn);
    // A join that worked closes the question; one refused for another membership opens it. If a
    // switch fails for another reason, `isIn` is false and `other` is null, so the question stays
    // open and shows the refusal.
    if (isIn || other !== null) setOtherName(other);
    await onChanged();
  }

  async function leave() {
    const isOut = await change(() => leaveCommunity(org.id), {
      of: org.id,
      // Holds for no membership at all and for one in another community.
      isDone: (now) => now?.orgId !== org.id,
      shown: () => null,
      otherwise: 'Could not leave',
    });
    if (isOut) setLeaving(false);
    await onChanged();
  }

  const refused = refusal && parseRpcErrorCode(refusal.text).code !== ALREADY_MEMBER ? refusal.text : null;
  // Needs `here`, so the confirmation goes when the membership does. A refusal takes precedence
  // over it, and when neither applies nothing is drawn.
  const joined = hasJoined && here && !isLeaving && (isMember ? 'Joined ✓' : 'Applied — pending approval');
  const message = refused ?? joined;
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
