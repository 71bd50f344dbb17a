/*
 * Lists who waits to be let into the communities the player runs or belongs to, with buttons to
 * approve or decline. `readPeople` loads the members of those communities, and useJoinAnswers
 * turns them into rows that carry the answer being sent, the one that holds and any refusal. A
 * press on a button goes to `give`, and the row changes its buttons for a text. Refusals stand
 * below the card, grouped by their wording, with the names they concern.
 */
import { currentUserId } from '../../backend/client/backendClient';
import { fetchMyCommunity, listCommunityMembers } from '../../backend/communities/communities';
import { fetchMyOrg } from '../../backend/communities/organizations';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { positiveTextStyle, smallNoteStyle } from '../../kit/style/styleTokens';
import { CommunityAvatar } from './CommunityAvatar';
import { useJoinAnswers, type Answer, type Person } from './useJoinAnswers';

/**
 * On narrow screens the text takes the first line beside the avatar: the 48px left free hold its
 * 36px and a gap of up to 12px. The buttons then get a full line of their own and share its width.
 */
const SHEET = `
.kvt-asks__answer { display: flex; align-items: center; justify-content: flex-end; gap: var(--space-3); }
/* On a phone the buttons left no room for the name. Answered rows keep their height. */
@media (max-width: 479px) {
  .kvt-asks .kvt-line { flex-wrap: wrap; }
  .kvt-asks .kvt-line__text { flex-basis: calc(100% - 48px); }
  .kvt-asks__answer { flex: 1 0 100%; min-height: 32px; }
  .kvt-asks__answer .bx-btn { flex: 1; }
}
`;

/** The server shows only its staff who waits for a community. Whoever runs one need not belong to it. */
async function readPeople(): Promise<Person[]> {
  // Signed out there is nobody to ask for, so the read ends with an empty list and sends no
  // request.
  if (!currentUserId()) return [];
  // If either of the two fails, the whole read fails; a list is not built from one of them alone.
  const [run, mine] = await Promise.all([fetchMyOrg(), fetchMyCommunity()]);
  // Whoever runs the community they belong to gets the same id twice, and the set makes it one.
  // Otherwise its members would be loaded twice and two rows would share a key.
  const orgIds = new Set([run, mine?.orgId ?? null].filter((id) => id !== null));
  // Members are tagged with their community, because one handle may occur in two lists.
  // useJoinAnswers compares both parts and needs the id to send an answer.
  const lists = await Promise.all(
    [...orgIds].map(async (orgId) => (await listCommunityMembers(orgId)).map((member) => ({ ...member, orgId }))),
  );
  // Approved members stay in the list on purpose: useJoinAnswers takes a person who is missing
  // from it as removed, so filtering them out here would turn an approval into "Off the list".
  return lists.flat();
}

const SENDING: Record<Answer, string> = { approve: 'Approving…', remove: 'Declining…' };
/**
 * Shown for the answer that holds, whoever gave it. An applicant who withdrew is missing from the
 * list too and also reads "Off the list".
 */
const HELD: Record<Answer, string> = { approve: 'Approved ✓', remove: 'Off the list' };

export function JoinRequests() {
  injectStyleOnce('kvt-asks-style', SHEET);
  const people = useRead(readPeople);
  const { requests, waiting, give } = useJoinAnswers(people);
  // Has to come after the hooks, which must run in the same order on every render. `requests` is
  // also empty until there is data, so nothing appears while the first read is under way.
  if (requests.length === 0) return null;
  // Without network all say the same.
  const refusals = new Set(requests.flatMap(({ refusal }) => refusal ?? []));

  return (
    <>
      <Card title={`🛡 Join requests · ${waiting}`} padded={false} glow>
        <ul className="kvt-list kvt-asks">
          {requests.map((person) => (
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
              <span className="kvt-asks__answer">
                {person.sending || person.held ? (
                  <output style={person.held === 'approve' ? positiveTextStyle : smallNoteStyle}>
                    {person.sending ? SENDING[person.sending] : HELD[person.held!]}
                  </output>
                ) : (
                  <>
                    <Button size="sm" onClick={() => give(person, 'approve')}>
                      Approve
                    </Button>
                    <Button size="sm" variant="ghost" onClick={() => give(person, 'remove')}>
                      Decline
                    </Button>
                  </>
                )}
              </span>
            </li>
          ))}
        </ul>
        {/* Above the rows it would push them from under the thumb. */}
        <ReadTrouble read={people} />
      </Card>
      {refusals.size > 0 && (
        <div role="alert" className="kvt-refusal">
          {[...refusals].map((text) => (
            <div key={text}>
              {requests
                .filter(({ refusal }) => refusal === text)
                .map(({ displayName }) => displayName)
                .join(', ')}
              : {text}
            </div>
          ))}
        </div>
      )}
    </>
  );
}
