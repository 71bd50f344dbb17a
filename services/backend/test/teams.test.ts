/*
 * Describes the life of a team as a table of cases: making and filling it, leaving, changing
 * teams, signing up for an event and check-in at the desk. The helpers build steps that call one
 * database function as a chosen person, or SQL that arranges or reads rows. Steps run on the rows
 * left by earlier ones, and the expectation describes the last step. North and South both start
 * out signed up for the same event, so a move between them touches membership and sign-up at once
 * unless North's sign-up is removed first.
 */
import { expect } from 'vitest';
import { casesInTheHall, deckOf, HARBOUR, NORTH, SOUTH, sql, TEAM_POST, type People } from './hall';

/**
 * The people who can act in the helpers below. Leaving out 'visitor' makes the compiler refuse a
 * step such as invite('visitor', ...).
 */
type Name = Exclude<keyof People, 'visitor'>;

/**
 * Invites by handle, so p_name stays null, and with p_direct false the invited person still has to
 * answer. An open invitation already holds its seat: North has three players, cleo as reserve
 * takes the one seat left without having answered, and finn after her gets 'team_full'.
 */
const invite =
  (by: Name, team: string, handle: string, role = 'player') =>
  (people: People) =>
    people[by].rpc('team_add_member', {
      p_team: team,
      p_name: null,
      p_handle: handle,
      p_role: role,
      p_move: false,
      p_direct: false,
    });
/**
 * `override` is the player's consent to leave their present team. Ben, who is on North, is refused
 * with 'on_team: North' without it and joins South with it. It is not enough while both teams are
 * signed up for the same event; that refusal starts with 'on_team_event' and carries the details
 * as JSON.
 */
const answer =
  (by: Name, team: string, accept = true, override = false) =>
  (people: People) =>
    people[by].rpc('respond_team_invite', { p_team: team, p_accept: accept, p_override: override });
/**
 * Accepts the invitation and settles the place at the event in one call. `agreed` is spread last,
 * so a case names the consent it gives and the other stays false. p_switch alone moves ben from
 * North to South, even with p_override false, but not once North is checked in with him. No deck
 * is passed, and the answer says what became of it: 'desk' for ben, 'not_in_lineup' for cleo, who
 * joins after South's check-in.
 */
const acceptForEvent =
  (by: Name, team: string, agreed: { p_override?: boolean; p_switch?: boolean } = {}) =>
  (people: People) =>
    people[by].rpc('accept_team_invite_for_event', {
      p_team: team,
      p_event: TEAM_POST,
      p_deck_id: null,
      p_override: false,
      p_switch: false,
      ...agreed,
    });
/**
 * `more` is spread last and can replace any default, such as the empty member list. In the case of
 * the fourth team, Two, Three and Four need p_override because cleo is already on One; without it
 * the step would stop at 'on_team' before the daily limit is reached. Names are tidied before they
 * are compared: ' Die  Äpfel ' becomes 'Die Äpfel' with the slug 'die-apfel', and 'Nörth !' counts
 * as North.
 */
const create =
  (by: Name, name: string, more: object = {}) =>
  (people: People) =>
    people[by].rpc('create_team', {
      p_name: name,
      p_logo_url: null,
      p_home_org: null,
      p_members: [],
      p_override: false,
      p_admin_direct: false,
      p_official: false,
      ...more,
    });
/**
 * The handle defaults to the name in lower case, so member('Ben') carries 'ben'. The third
 * argument is for a handle that nobody has. People without an account are written as plain objects
 * instead, since this helper would always give them a handle.
 */
const member = (name: string, role = 'player', handle = name.toLowerCase()) => ({ name, role, handle });
/**
 * Checks a team in as the desk. The entry's id is built from the team's id, so a later answer can
 * be compared with it: after North's captain is changed, the entry reported as unchecked is `entry
 * of ${NORTH}`. With null as lineup the team can be checked in without listing its players. `more`
 * adds the desk's decisions: p_move names players to take over from another team, p_desk_decked
 * those whose deck the desk has set, who then get no automatic Deck 1.
 */
const checkIn =
  (team: string, lineup: object[] | null, more: object = {}) =>
  ({ hal }: People) =>
    hal.rpc('checkin_team_registration', {
      p_event: TEAM_POST,
      p_team: team,
      p_entry_id: `entry of ${team}`,
      p_handles: [],
      p_lineup: lineup,
      ...more,
    });
/**
 * Zed has no handle because there is no account behind him. He counts as a player in a lineup, but
 * cannot keep the team going: once Ana and Ben have left, North is retired. Dropping the first
 * entry leaves Ben and Zed, two of the three players needed, which is the lineup that is one
 * short.
 */
const NORTHS = [member('Ana', 'captain'), member('Ben'), { name: 'Zed', role: 'player' }];
/**
 * Ben stands here in the place of Yan, though he belongs to North. Without p_move the check-in
 * succeeds with Dan and Eva alone. With p_move: ['ben'] he plays for South, and North goes from 3
 * players to 2 until the check-in is undone.
 */
const SOUTHS_WITH_BEN = [member('Dan', 'captain'), member('Eva'), member('Ben')];
/**
 * Puts the whole team into one string in the order of pos, for example 'Dan captain, Eva player,
 * Yan player, Ben reserve'. One comparison then covers who is on the team, their roles and their
 * order.
 */
const membersOf = (team: string) =>
  sql(
    `select string_agg(name || ' ' || role, ', ' order by pos) as members from team_members where team_id = '${team}'`,
  );
/**
 * Reads a player's notices oldest first, past all rights. As the last step it is compared as a
 * complete list, so an additional notice fails the case just as a missing one does. When Ana
 * leaves, Ben must first be told that he is captain and then that she left.
 */
const noticesOf = (handle: string) =>
  sql(
    `select type, meta from notifications join player_accounts using (user_id) where handle = '${handle}' order by notifications.created_at`,
  );
/** Some fields of one team as its desk sees it. */
const atTheDesk =
  (team: string, ...fields: string[]) =>
  async ({ hal }: People) => {
    // The answer is an object with the teams inside, not a bare list of rows, and the id sits one
    // level deeper in `team`.
    const { data, error } = await hal.rpc('list_event_teams', { p_event: TEAM_POST });
    const { teams } = data as { teams: (Record<string, unknown> & { team: { id: string } })[] };
    const found = teams.find((row) => row.team.id === team);
    // Values come in the order of the fields asked for: 'players', 'complete', 'conflicts' gives
    // [2, false, [...]] for a team that lost a player. A team that is not on the list gives
    // undefined, which then shows up as a wrong answer and not as an error in this helper.
    return { data: found && fields.map((field) => found[field]), error };
  };
/**
 * Takes North's sign-up away directly in the table, not through the cancel function. Cases use it
 * to look at team membership without the clash of two sign-ups for one event, or to let North sign
 * up afresh.
 */
const northOff = sql(`delete from team_registrations where team_id = '${NORTH}'`);
/**
 * Creates a tournament and links the team event to it in one statement, because the new id is
 * random and known only from `returning`. Postgres carries out the update in `linked` even though
 * the final select does not read from it.
 */
const started = sql(`with event as (
    insert into tournaments (id, org_id, name) values (gen_random_uuid(), '${HARBOUR}', 'Team Cup') returning id),
  linked as (update community_events set tournament_id = event.id from event where community_events.id = '${TEAM_POST}')
  select id from event`);
/**
 * Records the pairing of round 1 as an entry in the op_log of the event's tournament. `started`
 * has to come first, since tournament_id is read from the event. The check-in belongs between the
 * two, so that undoing it meets a round that has begun.
 */
const pairRound1 = sql(`insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
  select 'r1', tournament_id, 'desk', 1, 'PAIR_ROUND', '{"roundId": "r1", "roundNumber": 1}' from community_events where id = '${TEAM_POST}'`);

// Failures come in two forms, and a change must keep them apart. Some calls raise an error,
// written as `refuses`, often with a code before the colon such as 'wrong_size: North is a 5v5
// team'. Others succeed and tell the outcome in `status`, such as 'team_full', 'name_taken' or
// 'declined_recently'. Cancelling a team's sign-up does not lose its payment: after North signs up
// again, the receipt and the time of payment are back at the desk.
casesInTheHall([
  // Making and filling a team
  {
    when: 'a team is made: handles are invited, names are on it at once',
    steps: [
      create('cleo', ' Die  Äpfel ', {
        p_members: [member('Finn'), { name: 'Max', role: 'player' }, member('x', 'reserve', 'nobody')],
      }),
    ],
    gives: {
      status: 'created',
      team: expect.objectContaining({ name: 'Die Äpfel', slug: 'die-apfel', status: 'unofficial', team_size: 3 }),
      members: [
        { handle: 'finn', name: 'Finn', status: 'invited' },
        { handle: null, name: 'Max', status: 'added' },
        { handle: 'nobody', name: 'x', status: 'not_found' },
      ],
      left_team: null,
    },
  },
  {
    when: 'a name that differs by accents and blanks only',
    steps: [create('cleo', 'Nörth !')],
    gives: expect.objectContaining({ status: 'name_taken', team: null }),
  },
  {
    when: 'a name without letters',
    steps: [create('cleo', '!! a')],
    gives: expect.objectContaining({ status: 'name_invalid' }),
  },
  {
    when: 'a fourth team on one day',
    steps: [
      create('cleo', 'One'),
      ...['Two', 'Three', 'Four'].map((name) => create('cleo', name, { p_override: true })),
    ],
    refuses: 'create_limit',
  },
  {
    when: 'a suspended player makes a team',
    steps: [sql(`update player_accounts set suspended = true`), create('cleo', 'One')],
    refuses: 'suspended',
  },
  {
    when: 'a suspended captain renames the team',
    steps: [
      sql(`update player_accounts set suspended = true`),
      ({ ana }) => ana.rpc('team_update', { p_team: NORTH, p_patch: { name: 'Rude' } }),
    ],
    refuses: 'suspended',
  },
  {
    when: 'a player makes an official team',
    steps: [create('cleo', 'One', { p_official: true })],
    refuses: 'not authorized',
  },
  { when: 'who is on a team makes another', steps: [create('ben', 'One')], refuses: 'on_team: North' },
  {
    when: 'three players and a reserve fill a team; open invitations hold their seats',
    steps: [invite('ana', NORTH, 'cleo', 'reserve'), invite('ana', NORTH, 'finn', 'reserve')],
    gives: { status: 'team_full' },
  },
  { when: 'a fourth player who is no reserve', steps: [invite('ana', NORTH, 'cleo')], gives: { status: 'team_full' } },
  { when: 'a member who is not captain invites', steps: [invite('ben', NORTH, 'cleo')], refuses: 'not authorized' },
  {
    when: 'a declined invitation cannot be repeated for a week, and the captain hears of it',
    steps: [
      invite('ana', NORTH, 'cleo', 'reserve'),
      answer('cleo', NORTH, false),
      invite('ana', NORTH, 'cleo', 'reserve'),
    ],
    gives: { status: 'declined_recently' },
  },
  {
    when: 'an invitation is taken back before the answer',
    steps: [
      invite('ana', NORTH, 'cleo', 'reserve'),
      ({ ana }) => ana.rpc('team_cancel_invite', { p_team: NORTH, p_handle: 'cleo' }),
      answer('cleo', NORTH),
    ],
    refuses: 'no_invite',
  },
  {
    when: 'a team that is signed up changes its size',
    steps: [({ ana }) => ana.rpc('team_set_size', { p_team: NORTH, p_size: 5 })],
    refuses: 'signed_up: The team is signed up for an event',
  },

  // Leaving
  {
    when: 'the captain leaves: the next member with an account takes over, the sign-up is one short and people are told',
    steps: [({ ana }) => ana.rpc('team_leave', { p_team: NORTH }), noticesOf('ben')],
    gives: [
      { type: 'team_captain_set', meta: { you: true, team: 'North' } },
      {
        type: 'team_member_left',
        meta: { name: 'Ana', team: 'North', self: true, eventTitle: 'Team Cup', players: 2, size: 3, needed: 3 },
      },
    ],
  },
  {
    when: 'the last player with an account leaves: the team ends, and its sign-up',
    steps: [
      ({ ana }) => ana.rpc('team_leave', { p_team: NORTH }),
      ({ ben }) => ben.rpc('team_leave', { p_team: NORTH }),
      sql(`select status, (select count(*)::int from team_members where team_id = teams.id) as members,
        (select count(*)::int from team_registrations where team_id = teams.id) as sign_ups from teams where id = '${NORTH}'`),
    ],
    gives: [{ status: 'retired', members: 0, sign_ups: 0 }],
  },
  {
    when: 'the app knows of the payment that would go with the team',
    steps: [
      ({ hal }) => hal.rpc('mark_team_paid', { p_event: TEAM_POST, p_team: NORTH, p_paid: true }),
      async ({ ana }) => {
        // Narrows the captain's view to the registrations nested in the team, so the case depends
        // on has_payment and the title and not on the rest of the answer. The step before it, in
        // which the desk marks the team as paid, is what makes has_payment true.
        const { data, error } = await ana.rpc('my_team');
        return { data: (data as { team: { registrations: object[] } }).team.registrations, error };
      },
    ],
    gives: [expect.objectContaining({ title: 'Team Cup', has_payment: true })],
  },

  // Changing teams
  {
    when: 'a player of another team accepts',
    steps: [northOff, invite('dan', SOUTH, 'ben', 'reserve'), answer('ben', SOUTH)],
    refuses: 'on_team: North',
  },
  {
    when: 'they agreed to leave the old team',
    steps: [northOff, invite('dan', SOUTH, 'ben', 'reserve'), answer('ben', SOUTH, true, true), membersOf(SOUTH)],
    gives: [{ members: 'Dan captain, Eva player, Yan player, Ben reserve' }],
  },
  {
    when: 'both teams are signed up for one event: agreeing to leave is not enough',
    steps: [invite('dan', SOUTH, 'ben', 'reserve'), answer('ben', SOUTH, true, true)],
    refuses: `on_team_event: {"deck": true, "team": "North", "event": "${TEAM_POST}", "title": "Team Cup", "checked_in": false}`,
  },
  {
    when: 'they agreed to the move at the event',
    steps: [invite('dan', SOUTH, 'ben', 'reserve'), acceptForEvent('ben', SOUTH, { p_switch: true })],
    gives: { status: 'joined', deck: 'desk', left_team: { name: 'North' } },
  },
  {
    when: 'the old team is checked in with them: only the desk can move them',
    steps: [
      checkIn(NORTH, NORTHS),
      invite('dan', SOUTH, 'ben', 'reserve'),
      acceptForEvent('ben', SOUTH, { p_switch: true }),
    ],
    refuses: 'checked_in: You play for North at Team Cup',
  },
  {
    when: 'the new team was checked in without them: they join it, but not its lineup',
    steps: [invite('dan', SOUTH, 'cleo', 'reserve'), checkIn(SOUTH, null), acceptForEvent('cleo', SOUTH)],
    gives: { status: 'joined', deck: 'not_in_lineup', left_team: null },
  },

  // Signing up
  {
    when: 'a team is made for an event and signed up in one step',
    steps: [
      ({ cleo }) =>
        cleo.rpc('create_team_and_register', {
          p_event: TEAM_POST,
          p_name: 'Late',
          p_members: [],
          p_deck_id: deckOf('cleo'),
          p_override: false,
          p_switch: false,
        }),
      ({ cleo }) => cleo.rpc('team_event_view', { p_event: TEAM_POST }),
    ],
    gives: expect.objectContaining({
      registered: true,
      registered_by: 'cleo',
      players: 1,
      complete: false,
      members: [
        expect.objectContaining({ name: 'Cleo', me: true, deck: expect.objectContaining({ name: "cleo's deck" }) }),
      ],
    }),
  },
  {
    when: 'sign-up is closed: neither the team nor the sign-up is made',
    steps: [
      sql(`update community_events set prereg_locked_at = now()`),
      ({ cleo }) =>
        cleo.rpc('create_team_and_register', {
          p_event: TEAM_POST,
          p_name: 'Late',
          p_members: [],
          p_deck_id: null,
          p_override: false,
          p_switch: false,
        }),
    ],
    refuses: 'closed: Pre-registration is closed',
  },
  {
    when: 'a teammate signs the team up again',
    steps: [
      ({ ben }) => ben.rpc('register_team_for_event', { p_event: TEAM_POST, p_team: NORTH, p_deck_id: deckOf('ben') }),
    ],
    gives: { status: 'already_registered', complete: true },
  },
  {
    when: 'a 5v5 team signs up for a 3v3 event',
    steps: [
      northOff,
      sql(`update teams set team_size = 5`),
      ({ ana }) => ana.rpc('register_team_for_event', { p_event: TEAM_POST, p_team: NORTH, p_deck_id: null }),
    ],
    refuses: 'wrong_size: North is a 5v5 team',
  },
  {
    when: 'a member who did not sign the team up cancels it',
    steps: [({ ben }) => ben.rpc('cancel_team_registration', { p_event: TEAM_POST, p_team: NORTH })],
    refuses: 'not authorized',
  },
  {
    when: 'the captain cancels: the others are told',
    steps: [({ ana }) => ana.rpc('cancel_team_registration', { p_event: TEAM_POST, p_team: NORTH }), noticesOf('ben')],
    gives: [{ type: 'team_event_cancelled', meta: { team: 'North', eventTitle: 'Team Cup', by: 'Ana' } }],
  },
  {
    when: 'a team that has paid cancels, and signs up again: the desk sees that it paid, and its screenshot',
    steps: [
      sql(`insert into receipts (key, event_id, user_id, type)
        select 'shot', '${TEAM_POST}', user_id, 'image/png' from player_accounts where handle = 'ana'`),
      ({ ana }) => ana.rpc('set_team_receipt', { p_event: TEAM_POST, p_team: NORTH, p_key: 'shot' }),
      ({ hal }) => hal.rpc('mark_team_paid', { p_event: TEAM_POST, p_team: NORTH, p_paid: true }),
      ({ ana }) => ana.rpc('cancel_team_registration', { p_event: TEAM_POST, p_team: NORTH }),
      ({ ana }) => ana.rpc('register_team_for_event', { p_event: TEAM_POST, p_team: NORTH, p_deck_id: null }),
      atTheDesk(NORTH, 'receipt_key', 'receipt_at', 'paid_at'),
    ],
    gives: ['shot', expect.any(String), expect.any(String)],
  },

  // At the desk
  {
    when: 'a team is checked in: who picked no deck gets their own Deck 1, unless the desk set one',
    steps: [
      ({ ana }) => ana.rpc('set_team_event_deck', { p_event: TEAM_POST, p_deck_id: deckOf('ana') }),
      checkIn(SOUTH, null),
      checkIn(NORTH, [...NORTHS, member('Cleo', 'reserve')], { p_desk_decked: ['@Cleo'] }),
    ],
    gives: {
      conflicts: [],
      moved: [],
      decks: [
        { handle: 'ana', deck: expect.objectContaining({ name: "ana's deck" }) },
        { handle: 'ben', deck: expect.objectContaining({ name: "ben's deck" }) },
        { handle: 'cleo', deck: null },
      ],
      auto: [{ handle: 'ben', deck: "ben's deck", slot: 1 }],
    },
  },
  {
    when: 'a lineup is one short',
    steps: [checkIn(NORTH, NORTHS.slice(1))],
    refuses: 'not_ready: North needs 3 players.',
  },
  {
    when: 'the event wants a reserve and the lineup has none',
    steps: [sql(`update community_events set reserve_required = true`), checkIn(NORTH, NORTHS)],
    refuses: 'not_ready: North needs 3 players and a reserve.',
  },
  {
    when: 'a lineup names a player of another team: the check-in stands without them',
    steps: [checkIn(SOUTH, SOUTHS_WITH_BEN), atTheDesk(SOUTH, 'lineup')],
    gives: [[expect.objectContaining({ name: 'Dan', role: 'captain' }), expect.objectContaining({ name: 'Eva' })]],
  },
  {
    when: 'the desk moves them over: their own team is short, its captain is told',
    steps: [
      checkIn(SOUTH, SOUTHS_WITH_BEN, { p_move: ['ben'] }),
      noticesOf('ana'),
      atTheDesk(NORTH, 'players', 'complete', 'conflicts'),
    ],
    gives: [2, false, [{ name: 'Ben', handle: 'ben', team: 'South', moved: true }]],
  },
  {
    when: 'the check-in is undone: the player is back with their own team',
    steps: [
      checkIn(SOUTH, SOUTHS_WITH_BEN, { p_move: ['ben'] }),
      ({ hal }) => hal.rpc('undo_team_checkin', { p_event: TEAM_POST, p_team: SOUTH }),
      atTheDesk(NORTH, 'players', 'complete', 'conflicts'),
    ],
    gives: [3, true, []],
  },
  {
    when: 'after round 1 a check-in cannot be undone',
    steps: [
      started,
      checkIn(SOUTH, null),
      pairRound1,
      ({ hal }) => hal.rpc('undo_team_checkin', { p_event: TEAM_POST, p_team: SOUTH }),
    ],
    refuses: 'Round 1 has started',
  },
  {
    when: 'the desk takes a player onto a team of its own, twice',
    steps: [
      ({ hal }) => hal.rpc('move_team_event_player', { p_event: TEAM_POST, p_handle: 'ben', p_to_label: 'Walk-ins' }),
      ({ hal }) => hal.rpc('move_team_event_player', { p_event: TEAM_POST, p_handle: 'ben', p_to_label: 'Walk-ins' }),
    ],
    gives: { status: 'none', from: null },
  },
  {
    when: 'the desk changes the captain of a checked-in team: it waits again',
    steps: [
      checkIn(NORTH, null),
      ({ hal }) => hal.rpc('staff_team_role', { p_event: TEAM_POST, p_team: NORTH, p_pos: 2, p_role: 'captain' }),
    ],
    gives: { status: 'updated', unchecked: { entry: `entry of ${NORTH}` } },
  },
  {
    when: 'the captain is made a player',
    steps: [({ hal }) => hal.rpc('staff_team_role', { p_event: TEAM_POST, p_team: NORTH, p_pos: 1, p_role: 'player' })],
    gives: { status: 'transfer_first' },
  },
  {
    when: 'the desk invites somebody who is on a team',
    steps: [
      ({ hal }) =>
        hal.rpc('staff_team_invite', {
          p_event: TEAM_POST,
          p_team: NORTH,
          p_handle: 'dan',
          p_role: 'reserve',
          p_direct: false,
        }),
    ],
    gives: { status: 'invited', on_team: 'South', unchecked: null },
  },
  {
    when: 'an administrator adds somebody who is on a team',
    steps: [
      ({ ada }) =>
        ada.rpc('staff_team_invite', {
          p_event: TEAM_POST,
          p_team: NORTH,
          p_handle: 'dan',
          p_role: 'reserve',
          p_direct: true,
        }),
    ],
    gives: { status: 'on_other_team', on_team: null, unchecked: null },
  },
  {
    when: 'the desk sets a deck that is not the player’s',
    steps: [
      ({ hal }) =>
        hal.rpc('staff_team_deck', { p_event: TEAM_POST, p_team: NORTH, p_handle: 'ben', p_deck_id: deckOf('ana') }),
    ],
    gives: { status: 'deck_not_theirs' },
  },
  {
    when: 'three members of one community play for it',
    steps: [
      sql(
        `update team_members set user_id = (select user_id from player_accounts where handle = 'cleo') where name = 'Zed'`,
      ),
      sql(
        `insert into community_members (user_id, org_id, status) select user_id, '${HARBOUR}', 'approved' from team_members where team_id = '${NORTH}'`,
      ),
      atTheDesk(NORTH, 'plays_for'),
    ],
    gives: [{ id: HARBOUR, name: 'Harbour', slug: 'harbour', logo_url: null, why: 'members' }],
  },
]);
