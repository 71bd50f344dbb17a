/*
 * Checks the team rules, the texts made from them and the step function of the team card, without
 * rendering or a server. Builders such as teamOf and inviteTo return complete objects, and a test
 * overrides just the fields it is about. The step tests run through play, which feeds an action to
 * myTeamStep, says yes to what it asks and returns the final state, the questions and the last
 * command.
 */
import { expect, test } from 'vitest';
import type {
  PlayerTeam,
  PlayerTeamMember,
  ReceivedTeamInvite,
  TeamEventRegistration,
} from '../../backend/teams/myTeam';
import { IDLE, myTeamStep, type MyTeamAction, type MyTeamCommand, type MyTeamState } from './myTeamSteps';
import { isTeamName, nextCaptainCandidate, teamCapacity } from './teamRules';
import { asSentence, inviteStatusText, leaveQuestion, lineupSummaryText } from './teamTexts';

// One letter stands for one member. A reserve does not count as a player: "cpr" at size 3 has two
// of three players, so a player is wanted next. The active rows keep size 3 to show that it is
// ignored there: five members are not full, six are.
test.each([
  { status: 'unofficial', roles: 'cpp', size: 3, full: false, reserve: true, because: 'only a reserve is missing' },
  {
    status: 'unofficial',
    roles: 'cppr',
    size: 3,
    full: true,
    reserve: false,
    because: 'players and reserve are there',
  },
  { status: 'unofficial', roles: 'cpr', size: 3, full: false, reserve: false, because: 'a player is missing' },
  { status: 'unofficial', roles: 'cppp', size: 5, full: false, reserve: false, because: 'five play' },
  { status: 'active', roles: 'cpppp', size: 3, full: false, reserve: false, because: 'an official team takes six' },
  { status: 'active', roles: 'cppppp', size: 3, full: true, reserve: false, because: 'six are there' },
] as const)('$status with $roles: $because', ({ status, roles, size, full, reserve }) => {
  // The cast to 'c' below only quiets the type checker; a letter missing from this table would
  // give an undefined role.
  const role = { c: 'captain', p: 'player', r: 'reserve' } as const;
  const capacity = teamCapacity(
    status,
    Array.from(roles, (letter) => role[letter as 'c']),
    size,
  );
  expect(capacity).toMatchObject({ full, nextIsReserve: reserve });
});

/**
 * The overrides are spread last, so an explicit null wins too, as with the handle of "Plain"
 * below.
 */
const member = (name: string, fields: Partial<PlayerTeamMember> = {}): PlayerTeamMember => ({
  pos: 2,
  name,
  role: 'player',
  handle: name.toLowerCase(),
  displayName: null,
  avatarUrl: null,
  joinedAt: '2026-03-01',
  ...fields,
});
/**
 * The event id doubles as the title, so place('cup') is titled "cup" in lower case. The cast
 * covers fields left out here, such as hasPayment.
 */
const place = (event: string, fields: Partial<TeamEventRegistration> = {}) =>
  ({
    event,
    title: event,
    open: true,
    checkedIn: false,
    moved: false,
    onLineup: true,
    ...fields,
  }) as TeamEventRegistration;
/**
 * By default the captain is alone in an unofficial team. Tests with their own members keep "Me" at
 * pos 1, to agree with myPos.
 */
const teamOf = (fields: Partial<PlayerTeam> = {}): PlayerTeam => ({
  id: 'reds',
  slug: 'reds',
  name: 'Reds',
  logoUrl: null,
  status: 'unofficial',
  teamSize: 3,
  myRole: 'captain',
  myPos: 1,
  canManage: true,
  members: [member('Me', { pos: 1, role: 'captain' })],
  invites: [],
  registrations: [],
  playsFor: null,
  ...fields,
});

test('a captain leaves the team to a player before the reserve, then to whoever joined first', () => {
  const members = [
    member('Me', { pos: 1 }),
    member('Rae', { pos: 2, role: 'reserve', joinedAt: '2026-01-01' }),
    member('Late', { pos: 3, joinedAt: '2026-02-02' }),
    member('Early', { pos: 4, joinedAt: '2026-02-01' }),
    member('Plain', { pos: 5, handle: null, joinedAt: '2026-01-01' }),
  ];
  // Plain joined first but has no handle, and Rae is the reserve. Of the two left, Early joined a
  // day before Late, although Late stands first in the list.
  expect(nextCaptainCandidate(teamOf({ members }))?.name).toBe('Early');
  expect(leaveQuestion(teamOf({ members }))).toBe('Leave Reds?\n\n★ Captaincy passes to Early.');
  expect(leaveQuestion(teamOf())).toContain('so the team is disbanded');
  // Only the event with a payment may be named. The warning belongs to disbanding: with members
  // who can take over, the same registrations bring no word of it.
  const registrations = [place('Cup', { hasPayment: true }), place('Open')];
  expect(leaveQuestion(teamOf({ registrations }))).toMatch(
    /Its payment for Cup leaves the organizer's list with it\.$/,
  );
  expect(leaveQuestion(teamOf({ registrations, members }))).not.toContain('payment');
  expect(leaveQuestion(teamOf({ status: 'active' }))).toBe('Leave Reds?');
});

test('names and texts', () => {
  expect(['a !', 'A 1', '  x   y ', '東京'].map(isTeamName)).toEqual([false, true, true, false]);
  expect(asSentence(inviteStatusText('reserve_taken'))).toBe('The team already has a reserve.');
  const entry = (name: string, role: 'captain' | 'player' | 'reserve', me = false) => ({
    name,
    role,
    me,
    handle: null,
  });
  // Given in the reverse of the expected order, so the text can only match if captain, player and
  // reserve are sorted.
  const lineup = [entry('Ana', 'reserve'), entry('Ben', 'player', true), entry('Cy', 'captain')];
  expect(lineupSummaryText(lineup)).toBe('★ Cy · Ben (you) · Ana (R)');
});

/* The steps of the card, with a player who says yes to every question. */

const inviteTo = (fields: Partial<ReceivedTeamInvite> = {}): ReceivedTeamInvite => ({
  team: { id: 'blues', slug: 'blues', name: 'Blues', logoUrl: null, status: 'unofficial', teamSize: 3, memberCount: 1 },
  invitedBy: 'ana',
  invitedByName: 'Ana',
  role: 'player',
  createdAt: '',
  events: [],
  checkedInEvents: [],
  ...fields,
});
/**
 * The id equals the event of place('cup'), which is what makes the two teams clash in the moving
 * test.
 */
const cup = { id: 'cup', title: 'Cup', date: null, open: true };

/**
 * Unlike useSteps it never answers a command, so a state that waits for the server stays busy. A
 * step without a command keeps the earlier one in `sent`. The loop ends at the first step that
 * asks nothing.
 */
function play(first: MyTeamAction, start: MyTeamState = IDLE) {
  const asked: string[] = [];
  let sent: MyTeamCommand | undefined;
  let state = start;
  for (let action: MyTeamAction | undefined = first; action;) {
    const next = myTeamStep(state, action);
    state = next.state;
    sent = next.send ?? sent;
    if (next.ask) asked.push(next.ask.text);
    action = next.ask?.yes;
  }
  return { state, asked, sent };
}

test('an invitation to a team without events is accepted at once, one to a signed-up team asks for a deck', () => {
  const plain = play({ do: 'accept', invite: inviteTo(), mine: null });
  expect(plain).toMatchObject({ asked: [], sent: { call: 'respond', accept: true }, state: { busy: 'blues' } });
  const signedUp = play({ do: 'accept', invite: inviteTo({ events: [cup] }), mine: null });
  expect(signedUp.sent).toBeUndefined();
  expect(signedUp.state.step).toMatchObject({ eventId: 'cup', pick: true, move: null });
});

test.each([
  { events: [cup], checkedInEvents: [], pick: true, late: false },
  { events: [{ ...cup, open: false }], checkedInEvents: [], pick: false, late: false },
  { events: [], checkedInEvents: [cup], pick: false, late: true },
])('moving from one signed-up team to another asks once, then shows what is lost: $pick $late', (row) => {
  // What is left in `events` is an object with both events and checkedInEvents, ready to be passed
  // to inviteTo as overrides.
  const { pick, late, ...events } = row;
  const moved = play({ do: 'accept', invite: inviteTo(events), mine: teamOf({ registrations: [place('cup')] }) });
  // The expected title is "Cup", from the invitation; the registration's own title is "cup".
  expect(moved.asked).toEqual(["You're on Reds for cup.\n\nMove to Blues?".replace('cup', 'Cup')]);
  // Yes to the move only opens the next step; nothing has gone to the server yet.
  expect(moved.sent).toBeUndefined();
  expect(moved.state.step).toMatchObject({ move: 'Reds', pick, late });
});

test('a late "joined" leaves the answer to another team open', () => {
  const step = { invite: inviteTo(), eventId: 'cup', title: 'Cup', pick: true, move: null, late: false };
  const reply = { status: 'joined', deck: 'set', leftTeam: null };
  const joined = { do: 'replied', command: { call: 'join', step, mine: null, deck: null }, reply } as const;
  // Same event, other team: the event id alone could not tell this open step from the one that was
  // answered. toBe then demands the very same object, untouched.
  const reds = { ...step, invite: inviteTo({ team: { ...step.invite.team, id: 'reds' } }) };
  expect(play(joined, { ...IDLE, step }).state.step).toBeNull();
  expect(play(joined, { ...IDLE, step: reds }).state.step).toBe(reds);
});

test('what the server knows better becomes a question, and the same call again', () => {
  const invite = inviteTo();
  const command = { call: 'respond', invite, mine: teamOf(), accept: true } as const;
  const busy = { ...IDLE, busy: 'blues' };
  // The name after the colon comes back as `leaves` in the repeated call. The question speaks of
  // the only player because teamOf() has a single member.
  const onTeam = play({ do: 'refused', command, error: new Error('on_team: Reds') }, busy);
  expect(onTeam.asked[0]).toMatch(/joining Blues removes you from Reds.*only player.*Continue\?/s);
  expect(onTeam.sent).toMatchObject({ call: 'respond', leaves: 'Reds' });

  const detail = { team: 'Reds', event: 'cup', title: 'Cup', deck: true, checked_in: false };
  const error = new Error(`on_team_event: ${JSON.stringify(detail)}`);
  expect(play({ do: 'refused', command, error }, busy).state.step).toMatchObject({ eventId: 'cup', move: 'Reds' });
  // "?" is not JSON, so there are no details to ask about. The card must still drop `busy` and
  // show a message, or it would stay blocked.
  const unreadable = play({ do: 'refused', command, error: new Error('on_team_event: ?') }, busy);
  expect(unreadable).toMatchObject({ asked: [], state: { busy: null, message: { ok: false } } });
  expect(unreadable.state.message?.text).toContain("You're on another team for that event");
});
