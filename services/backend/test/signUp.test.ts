/*
 * Describes single sign-up for an event as a table of cases: declaring decks, closed or locked
 * sign-up, cancelling, being dropped, check-in and receipts. The small helpers build steps,
 * functions that take the people and act as one of them, or SQL that arranges rows directly. Steps
 * build on the rows left by the steps before them, so their order matters. The expected answer or
 * refusal describes the last step, which is why many cases end by reading the desk's list.
 */
import { casesInTheHall, CUP, CUP_POST, deckOf, sql, TEAM_POST, type People } from './hall';

/**
 * Registering is also how a player changes decks: a second call by somebody on the list replaces
 * what they declared. That still works after prereg_closes_at has passed, but not once the desk
 * has locked sign-up. Inside this helper `post` is the event's id, not the SQL helper of that name
 * below.
 */
const register =
  (post: string = CUP_POST, decks: string[] | null = null) =>
  ({ ana }: People) =>
    ana.rpc('register_for_event', { p_event: post, p_deck_ids: decks });
const cancel = ({ ana }: People) => ana.rpc('unregister_from_event', { p_event: CUP_POST });
const checkIn = ({ hal }: People) => hal.rpc('checkin_registrant', { p_event: CUP_POST, p_handle: '@Ana' });
/**
 * There is no where clause, so the change reaches every event, the team event included.
 */
const post = (change: string) => sql(`update community_events set ${change}`);
/**
 * Sets what an organizer's removal leaves behind. Unlike after `cancel`, the player cannot
 * register again; a check-in at the desk clears both columns.
 */
const drop = sql(`update event_registrations set dropped_at = now(), drop_reason = 'no show'`);
/**
 * Turns rows into arrays in the order of the columns asked for, so a case names just what it is
 * about. One row with list('handle', 'dropped_at') gives [['ana', null]]; a single column is still
 * wrapped, as in [['shot']].
 */
const list =
  (...columns: string[]) =>
  async ({ hal }: People) => {
    const { data, error } = await hal.rpc('list_event_registrations', { p_event: CUP_POST });
    const rows = data as Record<string, unknown>[];
    return { data: rows.map((row) => columns.map((column) => row[column])), error };
  };
/**
 * The code is typed in lower case with a blank and must still find the player. The answer is taken
 * apart here, which null would not survive, so the case with an unknown code calls the function
 * itself.
 */
const scan = async ({ hal }: People) => {
  const { data, error } = await hal.rpc('checkin_player_by_code', { p_tournament: CUP, p_code: 'kvt an22' });
  const { registered, checked_in, deck_source, decks, decks_played } = data as Record<string, unknown>;
  return { data: { registered, checked_in, deck_source, decks, decks_played }, error };
};
const anasDeck = { name: "ana's deck", combos: [{ blade: 'Dran Sword' }] };
/**
 * Writes the receipt's row without an upload. The key is fixed and `attach` always acts as ana, so
 * uploaded('ben') is what makes the receipt somebody else's.
 */
const uploaded = (by: string) =>
  sql(`insert into receipts (key, event_id, user_id, type) select 'shot', '${CUP_POST}', user_id, 'image/png'
    from player_accounts where handle = '${by}'`);
const attach = ({ ana }: People) => ana.rpc('set_my_receipt', { p_event: CUP_POST, p_key: 'shot' });

// Numbers worth tracing: 2000 copies of one deck are read as 8. With decks_played = 2, a player
// who declared one deck is scanned with 1, while one who never signed up gets the event's 2 and
// the deck source 'loadout'.
casesInTheHall([
  {
    when: 'a player declares a deck and changes it at home: the desk sees the deck as it is',
    steps: [
      register(CUP_POST, [deckOf('ana')]),
      sql(`update decks set name = 'Better' where id = '${deckOf('ana')}'`),
      list('handle', 'deck_count', 'decks', 'decks_full'),
    ],
    gives: [['ana', 1, ['Better'], [{ ...anasDeck, name: 'Better' }]]],
  },
  {
    when: 'after check-in the decks stay as they were',
    steps: [
      register(CUP_POST, [deckOf('ana')]),
      checkIn,
      sql(`update decks set name = 'Better' where id = '${deckOf('ana')}'`),
      list('decks', 'desk_decks'),
    ],
    gives: [[["ana's deck"], [anasDeck]]],
  },
  {
    when: 'a player declares one deck two thousand times: the desk reads no more than a player can have',
    steps: [register(CUP_POST, Array<string>(2000).fill(deckOf('ana'))), list('decks')],
    gives: [[Array(8).fill("ana's deck")]],
  },
  {
    when: "a player declares somebody else's deck",
    steps: [register(CUP_POST, [deckOf('ben')])],
    refuses: 'from your own list',
  },
  {
    when: 'an organizer without a profile signs up to play',
    steps: [({ hal }) => hal.rpc('register_for_event', { p_event: CUP_POST })],
    refuses: 'Make your player profile first.',
  },
  { when: 'a player signs up alone for a team event', steps: [register(TEAM_POST)], refuses: 'sign up with your team' },
  {
    when: 'sign-up has not begun',
    steps: [post(`prereg_opens_at = now() + interval '1 hour'`), register()],
    refuses: 'not open yet',
  },
  {
    when: 'sign-up is over',
    steps: [post(`prereg_closes_at = now()`), register()],
    refuses: 'Pre-registration is closed',
  },
  {
    when: 'sign-up is over and a registered player changes decks',
    steps: [register(), post(`prereg_closes_at = now()`), register(CUP_POST, [deckOf('ana')]), list('decks')],
    gives: [[["ana's deck"]]],
  },
  {
    when: 'the desk locked sign-up: decks are fixed too',
    steps: [register(), ({ hal }) => hal.rpc('set_prereg_lock', { p_event: CUP_POST, p_locked: true }), register()],
    refuses: 'Pre-registration is closed',
  },
  { when: 'the event is over', steps: [post(`status = 'completed'`), register()], refuses: 'This event is over.' },
  { when: 'who cancelled is off the list', steps: [register(), cancel, list('handle')], gives: [] },
  {
    when: 'who cancelled comes back',
    steps: [register(), cancel, register(), list('handle', 'dropped_at')],
    gives: [['ana', null]],
  },
  {
    when: 'whom the organizer dropped comes back through the organizer only',
    steps: [register(), drop, register()],
    refuses: 'The organizer took you off the list',
  },
  {
    when: 'whom the organizer dropped stands at the desk after all',
    steps: [register(), drop, checkIn, checkIn, list('handle', 'drop_reason', 'dropped_at')],
    gives: [['ana', null, null]],
  },
  { when: 'a checked-in player cancels', steps: [register(), checkIn, cancel], refuses: 'leaving? Tell the desk' },
  {
    when: 'a registered player shows their code: here at once, with the declared deck and no more than they said',
    steps: [post('decks_played = 2'), register(CUP_POST, [deckOf('ana')]), scan],
    gives: { registered: true, checked_in: true, deck_source: 'rsvp', decks: [anasDeck], decks_played: 1 },
  },
  {
    when: 'a player who never signed up shows their code',
    steps: [post('decks_played = 2'), scan],
    gives: { registered: false, checked_in: false, deck_source: 'loadout', decks: [anasDeck], decks_played: 2 },
  },
  {
    when: 'nobody has the code',
    steps: [({ hal }) => hal.rpc('checkin_player_by_code', { p_tournament: CUP, p_code: 'ZZZZ' })],
    gives: null,
  },
  {
    when: 'a receipt comes before the registration',
    steps: [uploaded('ana'), attach],
    refuses: 'Register for the event first.',
  },
  {
    when: "a receipt is somebody else's",
    steps: [uploaded('ben'), register(), attach],
    refuses: 'not uploaded by you',
  },
  {
    when: 'a receipt is attached',
    steps: [uploaded('ana'), register(), attach, list('receipt_key')],
    gives: [['shot']],
  },
  {
    when: 'a desk looks for news: the signature changes with the list, and only then',
    steps: [
      async ({ ana, hal }) => {
        const signature = async () => {
          const { data } = await hal.rpc('prereg_desk_status', { p_event: CUP_POST });
          return (data as { rsvp_sig: string }).rsvp_sig;
        };
        // Read twice before anything changes, one after the other, to show that asking alone
        // leaves the signature as it is. The third reading follows the registration and must
        // differ, hence [true, false].
        const [before, again] = [await signature(), await signature()];
        const { error } = await ana.rpc('register_for_event', { p_event: CUP_POST });
        return { data: [before === again, before === (await signature())], error };
      },
    ],
    gives: [true, false],
  },
]);
