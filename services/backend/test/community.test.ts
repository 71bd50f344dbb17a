/*
 * Checks what players and organizers do around events: keeping and liking decks, choosing a
 * loadout, joining and following communities, being told of pairings, and the removal of a player.
 * The cases form one table of steps and an expected answer or refusal. Functions before it build
 * the steps that recur, and `notices` and `feed` read back what the others have caused. Several
 * cases depend on order: a round must be in the log before it is announced, and a community must
 * be open before it is joined at once.
 */
import { casesInTheHall, CUP, CUP_POST, deckOf, HARBOUR, INLAND, NORTH, sql, TEAM_POST, type People } from './hall';

const bey = { system: 'BX', blade: 'Dran Sword', ratchet: '3-60', bit: 'Flat' };
/**
 * With an id of null a new deck is made, with an id that deck is saved over. Ana starts with one
 * deck, so seven more make the 8 she can keep, and the next is the ninth. The default of three
 * beys is the number a deck needs; two are refused.
 */
const deck =
  (name: string, combos: object[] = [bey, bey, bey], id: string | null = null) =>
  (people: People) =>
    people.ana.rpc('upsert_deck', { p_id: id, p_name: name, p_combos: combos, p_public: true });
/**
 * `p_switch` is sent only when it is true. Spreading undefined or false adds nothing, so otherwise
 * the procedure is called without the argument, as by someone who has not been asked yet.
 */
const join = (org: string, p_switch?: boolean) => (people: People) =>
  people.ana.rpc('join_community', { p_org: org, ...(p_switch && { p_switch }) });
/**
 * Lets Ana become a member of Inland at once. Joining Harbour, which is not opened, only makes an
 * application, hence the answer `pending`.
 */
const openInland = sql(`update organizations set join_policy = 'open' where id = '${INLAND}'`);
/**
 * Shows who was told what, by handle and then by time, so that a case can also prove that nobody
 * else heard of it.
 */
const notices = sql(`select handle as to, type, meta, link from notifications join player_accounts using (user_id)
  order by handle, notifications.created_at`);

const round =
  (label = 'Round 1', vs = 'Ben') =>
  ({ hal }: People) =>
    hal.rpc('notify_round', {
      p_tournament_id: CUP,
      p_round_id: 'r1',
      p_round_no: 1,
      p_label: label,
      p_items: [
        { h: ['@Ana'], vs, table: 2, bye: false },
        { h: ['dan'], vs: 'Ana', table: 2, bye: false },
        // Her second deck
        { h: ['ana'], vs: 'Cem', table: 5, bye: false },
      ],
    });
/**
 * The log as a desk would have sent it: Ana is entered with her handle, then round `r1` is paired.
 * The id must match the one that `round` announces; without these rows the announcement answers
 * `not_paired`.
 */
const paired = sql(`insert into op_log (op_id, tournament_id, device_id, lamport, type, payload) values
  ('a', '${CUP}', 'desk', 1, 'REGISTER_PLAYER', '{"playerId": "e1", "accountHandle": "ana"}'),
  ('b', '${CUP}', 'desk', 2, 'PAIR_ROUND', '{"roundId": "r1", "roundNumber": 1, "pairings": []}')`);

/** Some fields of the feed's item for a post. */
const feed =
  (who: 'ana' | 'cleo', post: string, ...fields: string[]) =>
  async (people: People) => {
    // The feed is asked for as the given person, since fields such as `am_going` and `my_team`
    // depend on who looks.
    const { data, error } = await people[who].rpc('player_event_feed');
    // The post has to be in that person's feed; if it were missing, reading the fields below would
    // throw.
    const item = (data as Record<string, unknown>[]).find(({ id }) => id === post)!;
    return { data: Object.fromEntries(fields.map((field) => [field, item[field]])), error };
  };

// Three taps on a like are like, unlike and like again, and leave one notice, not two. A part's
// name of 61 characters is one more than allowed. Following by page and by id reaches the same
// community, so its next post makes one notice and not one for each follow.
casesInTheHall([
  {
    when: 'a ninth deck is saved',
    steps: [...Array.from({ length: 7 }, (_, nr) => deck(`Deck ${nr}`)), deck('One more')],
    refuses: 'You can keep 8 decks',
  },
  { when: 'a deck lacks a bey', steps: [deck('Short', [bey, bey])], refuses: 'three beys' },
  {
    when: 'a part has a name that no desk could take',
    steps: [deck('Long', [bey, bey, { blade: 'x'.repeat(61) }])],
    refuses: 'at most 60 characters',
  },
  {
    when: 'somebody saves over a foreign deck',
    steps: [deck('Mine', [bey, bey, bey], deckOf('ben'))],
    refuses: 'gone',
  },
  {
    when: 'the loadout changes places, and organizers see it',
    steps: [
      deck('Second'),
      async ({ ana }) => {
        const { data } = await ana.rpc('my_decks');
        // Index 1 is the deck saved in the step before, as the deck that Ana began with comes
        // first in the list. Putting the new one in slot 1 turns the order around.
        return ana.rpc('set_my_loadout', { p_slot1: (data as { id: string }[])[1]!.id, p_slot2: deckOf('ana') });
      },
      async ({ hal }) => {
        const { data, error } = await hal.rpc('player_loadout_by_handle', { p_handle: 'ana' });
        // Only the names are kept, in slot order, which is what the change of places is seen by.
        return { data: (data as { name: string }[]).map(({ name }) => name), error };
      },
    ],
    gives: ['Second', "ana's deck"],
  },
  {
    when: 'a deleted deck leaves the sign-ups that named it',
    steps: [
      ({ ana }) => ana.rpc('register_for_event', { p_event: CUP_POST, p_deck_ids: [deckOf('ana')] }),
      ({ ana }) => ana.rpc('delete_deck', { p_id: deckOf('ana') }),
      feed('ana', CUP_POST, 'am_going', 'my_deck_ids'),
    ],
    gives: { am_going: true, my_deck_ids: [] },
  },
  {
    when: 'a deck is liked, unliked and liked again: its owner hears of it once',
    steps: [
      ({ ana }) => ana.rpc('publish_deck', { p_id: deckOf('ana') }),
      ...[1, 2, 3].map(
        () =>
          ({ ben }: People) =>
            ben.rpc('toggle_deck_like', { p_deck: deckOf('ana') }),
      ),
      notices,
    ],
    gives: [{ to: 'ana', type: 'like', meta: { deckName: "ana's deck" }, link: '/@ben' }],
  },
  {
    when: 'a round is announced twice: its players are told once of all their matches, and nobody who is not entered',
    steps: [paired, round(), round('Again'), notices],
    gives: [
      {
        to: 'ana',
        type: 'pairing',
        meta: {
          round: 'Round 1',
          title: 'Cup',
          vs: 'Ben and Table 5 vs Cem',
          table: 2,
          bye: false,
          orgName: 'Harbour',
        },
        link: `/?event=${CUP_POST}`,
      },
    ],
  },
  {
    when: 'a round comes again with other opponents: that is news, and the old call is gone',
    steps: [
      paired,
      round(),
      sql('update notifications set read = true'),
      round('Round 1', 'Dan'),
      sql(`select meta ->> 'vs' as vs, read from notifications where type = 'pairing'`),
    ],
    gives: [{ vs: 'Dan and Table 5 vs Cem', read: false }],
  },
  { when: 'a round is announced before it arrives', steps: [round()], gives: { status: 'not_paired' } },
  {
    when: 'a community is chosen, then another one without leaving the first',
    steps: [openInland, join(INLAND), join(HARBOUR)],
    refuses: 'already_member: Inland',
  },
  {
    when: 'the player agrees to leave the first',
    steps: [openInland, join(INLAND), join(HARBOUR, true)],
    gives: 'pending',
  },
  {
    when: 'only the staff see an application',
    steps: [
      join(HARBOUR),
      async ({ ben, hal }) => {
        // Both ask for the same list. Ben gets an empty one and not a refusal, so his length is 0,
        // while Hal sees the one application.
        const lists = await Promise.all(
          [ben, hal].map((person) => person.rpc('list_community_members', { p_org: HARBOUR })),
        );
        // The error passed on is that of Hal, whose list must succeed.
        return { data: lists.map(({ data }) => (data as object[]).length), error: lists[1]!.error };
      },
    ],
    gives: [0, 1],
  },
  {
    when: 'a community is followed by its page or its id, and its next post is announced',
    steps: [
      sql(`update organizations set slug = 'harbour' where id = '${HARBOUR}'`),
      ({ ana }) => ana.rpc('follow_by_ref', { p_type: 'community', p_ref: 'harbour' }),
      ({ ana }) => ana.rpc('follow_by_ref', { p_type: 'community', p_ref: HARBOUR }),
      ({ hal }) => hal.from('community_events').insert({ org_id: HARBOUR, title: 'Open' }),
      sql('select type, meta from notifications'),
    ],
    gives: [{ type: 'event', meta: { orgName: 'Harbour', orgLogo: null, title: 'Open' } }],
  },
  {
    when: 'a player without a team sees an invitation at the event that the team is signed up for',
    steps: [
      sql(`insert into team_invites (team_id, user_id, role, invited_by)
        select '${NORTH}', cleo.user_id, 'reserve', ana.user_id from player_accounts cleo, player_accounts ana
        where cleo.handle = 'cleo' and ana.handle = 'ana'`),
      async (people) => {
        // `feed` returns a step, which is called here with the people so that its answer can be
        // cut down further.
        const { data, error } = await feed('cleo', TEAM_POST, 'my_team')(people);
        // Cleo has no team, yet the field is filled: it carries the size of a team at this event
        // and her invitations, each with the handle of the person who sent it.
        const { team, size, invites } = data.my_team as { team: null; size: number; invites: { by: string }[] };
        return { data: { team, size, by: invites.map(({ by }) => by) }, error };
      },
    ],
    gives: { team: null, size: 3, by: ['ana'] },
  },
  {
    when: 'an administrator deletes a player: the results go, the sign-in may begin anew',
    steps: [
      sql(`insert into career_results (tournament_id, user_id, org_id, event_name, event_date)
        select '${CUP}', user_id, '${HARBOUR}', 'Cup', current_date from player_accounts where handle = 'ana'`),
      ({ ada, ana }) => ada.rpc('admin_delete_player_account', { p_user_id: ana.userId }),
      ({ ana }) => ana.rpc('get_my_player_account'),
      sql(`select (select count(*)::int from career_results) as results, (select count(*)::int from ladder) as ladder,
        (select name from team_members where team_id = '${NORTH}' and role = 'captain') as captain`),
    ],
    gives: [{ results: 0, ladder: 0, captain: 'Ben' }],
  },
  {
    when: 'an organizer who signs in by username gets a new password',
    steps: [({ ada, hal }) => ada.rpc('admin_reset_org_password', { p_user_id: hal.userId, p_password: 'new secret' })],
    refuses: 'does not sign in by username',
  },
]);
