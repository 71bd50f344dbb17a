/*
 * Checks how an online registration spreads over four rows, and then whether the resulting layout
 * is ready for check-in. Each case writes its people as short words, which become the accepted
 * members and the invites of one invented team. The draft's own `pending` list goes into the
 * readiness check, so the two functions are tested as they work together.
 */
import { expect, test } from 'vitest';
import type { RegisteredTeam, TeamRole } from '../../../backend/teams/teamRegistrations';
import { checkInReadiness } from './checkInReadiness';
import { preregTeamDraft } from './serverTeamDraft';

/** "ana* ben cem(R)": captain, player, reserve. */
const people = (text: string) =>
  text.split(' ').flatMap((word, at) => {
    // Cuts at the first character that is no letter, digit or underscore: `cem(R)` gives `cem`. An
    // empty text still splits into one empty word, whose empty handle yields nobody.
    const handle = word.replace(/\W.*/, '');
    const role: TeamRole = word.includes('*') ? 'captain' : word.includes('(R)') ? 'reserve' : 'player';
    return handle ? [{ pos: at, name: handle, displayName: null, handle, role, account: true, deck: null }] : [];
  });

function draftOf(accepted: string, invited: string, reserveRequired: boolean) {
  // Holds just the fields that the draft reads; the double cast lets the others be absent.
  const registration = {
    team: { id: 't', slug: '', name: 'Red', logoUrl: null, status: 'unofficial', registeredOrg: null },
    reserveRequired,
    members: people(accepted),
    pendingInvites: people(invited),
  } as Partial<RegisteredTeam> as RegisteredTeam;
  return preregTeamDraft(registration, 4, false);
}

// A case without `out` or `left` expects that list to be empty, and one without `missing` expects
// the team to be ready. A `-` in `rows` is a row without a name.
test.each([
  { accepted: 'ben ana* cem', invited: '', rows: 'ana ben cem -', because: 'the captain comes first' },
  { accepted: 'ana* ben cem dia(R)', invited: '', rows: 'ana ben cem dia', because: 'the reserve has its row' },
  {
    accepted: 'ana* ben cem',
    invited: 'dia',
    rows: 'ana ben cem -',
    out: 'dia',
    because: 'nobody unaccepted is an optional reserve',
  },
  {
    accepted: 'ana* ben cem',
    invited: 'dia(R)',
    rows: 'ana ben cem -',
    out: 'dia',
    because: 'nor when invited as one',
  },
  {
    accepted: 'ana* ben cem',
    invited: 'dia(R)',
    required: true,
    rows: 'ana ben cem dia',
    missing: /^1 not accepted/,
    because: 'a required reserve is shown as waiting',
  },
  {
    accepted: 'ana* ben',
    invited: 'cem',
    rows: 'ana ben cem -',
    missing: /^1 not accepted/,
    because: 'somebody must replace them',
  },
  { accepted: 'ana* ben', invited: '', rows: 'ana ben - -', missing: /^1 more player needed$/, because: 'too few' },
  {
    accepted: 'ana* ben cem',
    invited: '',
    required: true,
    rows: 'ana ben cem -',
    missing: /reserve is required/,
    because: 'the event asks for one',
  },
  {
    accepted: 'ana* ben cem dia eva',
    invited: '',
    rows: 'ana ben cem dia',
    left: 'eva',
    because: 'more than there are rows',
  },
])('$accepted and invited $invited: $because', ({ accepted, invited, required = false, rows, out, left, missing }) => {
  const { members, reg } = draftOf(accepted, invited, required);
  expect(members.map(({ name }) => name || '-').join(' ')).toBe(rows);
  expect(reg).toMatchObject({ optionalLeft: out ? [`@${out}`] : [], left: left ? [left] : [] });
  const readiness = checkInReadiness(members, { players: 3, reserveRequired: required, pending: reg!.pending });
  expect(readiness.ready).toBe(!missing);
  if (missing) expect(readiness.missing.join(' ')).toMatch(missing);
});
