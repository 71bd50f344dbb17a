/*
 * Checks player accounts through database procedures: changing handles, the profile's name and
 * signature bey, finding players by code, text or roster name, and what a removed profile leaves
 * behind. The cases are one table, each with steps that run in order on the people and data of the
 * hall, and then either the answer in `gives` or the words of the error in `refuses`. The small
 * functions before the table build such steps: they take the people and come back with `data` and
 * `error`, just as a remote call does, so they can stand next to plain SQL in a list. Earlier
 * steps prepare the state that the last one is judged by.
 */
import { casesInTheHall, HARBOUR, sql, type People } from './hall';

/**
 * The first call fixes the arguments, the second gets the people, so `save('one')` is a step that
 * has not run yet. `more` is spread last and wins over the defaults, as with the name that cannot
 * be seen. `p_signature_bey` has no default here on purpose of the cases: leaving it out keeps a
 * stored bey, while `{}` clears it, and a default would make the two the same.
 */
const save =
  (handle: string, more: object = {}) =>
  ({ ana }: People) =>
    ana.rpc('upsert_my_player_account', {
      p_handle: handle,
      p_display_name: 'Ana',
      p_tagline: '',
      p_avatar_url: '',
      p_banner_url: '',
      p_aura_color: '',
      p_signature_combo: 'typed',
      ...more,
    });
/**
 * Reads the profile back and keeps the pair of text and bey, in this order, since the two must
 * change together. With a bey the text is no longer the `typed` that `save` sends.
 */
const signature = async ({ ana }: People) => {
  const { data, error } = await ana.rpc('get_my_player_account');
  const { signature_combo, signature_bey } = data as Record<string, unknown>;
  return { data: [signature_combo, signature_bey], error };
};
/**
 * Shows how changes are counted: from `ana` to `one`, `two` and `three` makes 3 used of 3, and
 * going back to `ana` still works and leaves `used` at 3. The old handles come sorted by letters,
 * so `three` stands before `two`.
 */
const quota = ({ ana }: People) => ana.rpc('my_handle_changes');
const search =
  (text: string) =>
  async ({ ana }: People) => {
    const { data, error } = await ana.rpc('search_player_accounts', { p_query: text });
    return { data: (data as { handle: string }[]).map(({ handle }) => handle), error };
  };
/**
 * The public fields of Ben as lookups return them. Cases spread it first and then override what
 * differs, so `{ ...ben, handle: 'ana', display_name: 'Ana' }` is the row for Ana.
 */
const ben = { handle: 'ben', display_name: 'Ben', avatar_url: null, aura_color: null };
/**
 * The text made from it is blade, ratchet and bit joined by dots, `Dran Sword · 3-60 · Flat`; the
 * system does not appear in it. The same object is expected back as stored.
 */
const bey = { ratchet: '3-60', bit: 'Flat', blade: 'Dran Sword', system: 'BX' };

casesInTheHall([
  {
    when: 'a handle changes: points and links move along, the old one still finds the player',
    steps: [
      sql(`insert into points_ledger (org_id, account_handle, points) values ('${HARBOUR}', 'ana', 4)`),
      save('@Wolf '),
      sql(`select account_handle from points_ledger`),
      ({ ben }) => ben.rpc('resolve_handles', { p_handles: ['@Ana', 'nobody'] }),
    ],
    gives: [{ input: '@Ana', handle: 'wolf', avatar_url: null, aura_color: null }],
  },
  {
    when: 'three changes are used up, and an old handle can still be taken back',
    steps: [save('one'), save('two'), save('three'), save('ana'), quota],
    gives: { handle: 'ana', cap: 3, used: 3, remaining: 0, old_handles: ['one', 'three', 'two'] },
  },
  {
    when: 'a fourth new handle',
    steps: [save('one'), save('two'), save('three'), save('four')],
    refuses: 'only change your handle 3 times',
  },
  {
    when: 'a handle that somebody else once had',
    steps: [
      sql(`insert into player_handles select 'wolf', user_id from player_accounts where handle = 'ben'`),
      save('wolf'),
    ],
    refuses: 'handle is already taken',
  },
  {
    when: 'a handle of a deleted player, for the same person too: old events would give them its results',
    steps: [save('wolf'), sql(`delete from player_accounts where handle = 'wolf'`), save('ana')],
    refuses: 'handle is already taken',
  },
  { when: 'a handle with a blank', steps: [save('an a')], refuses: 'P0001 A handle has 3 to 20 characters' },
  {
    when: 'a name of which nothing can be seen',
    steps: [save('ana', { p_display_name: '\u200B \u202E' })],
    refuses: 'Your profile needs a name.',
  },
  {
    when: 'a signature bey writes its text itself',
    steps: [save('ana', { p_signature_bey: bey }), signature],
    gives: ['Dran Sword · 3-60 · Flat', bey],
  },
  {
    when: 'the bey is left out: it stays, with its text',
    steps: [save('ana', { p_signature_bey: bey }), save('ana'), signature],
    gives: ['Dran Sword · 3-60 · Flat', bey],
  },
  {
    when: 'an empty bey clears both',
    steps: [save('ana', { p_signature_bey: bey }), save('ana', { p_signature_bey: {} }), signature],
    gives: [null, null],
  },
  {
    when: 'an empty bey where none was: the typed text stays',
    steps: [save('ana', { p_signature_bey: {} }), signature],
    gives: ['typed', null],
  },
  { when: 'an organizer has no profile yet', steps: [({ hal }) => hal.rpc('get_my_player_account')], gives: null },
  {
    when: 'a code is typed anyhow',
    steps: [({ ana }) => ana.rpc('find_player_by_code', { p_code: ' kvt be22' })],
    gives: ben,
  },
  {
    when: 'nobody has the code',
    steps: [({ ana }) => ana.rpc('find_player_by_code', { p_code: 'ZZZZ' })],
    gives: null,
  },
  {
    when: 'the holder of a typed handle comes first',
    steps: [sql(`update player_accounts set display_name = 'Fan of Ben' where handle = 'ana'`), search('@Ben')],
    gives: ['ben', 'ana'],
  },
  { when: 'signs of a pattern are searched as they are', steps: [search('%')], gives: [] },
  ...[
    { called: 'Leo Núñez', typed: 'leo nunez' },
    { called: 'Leo Nunez', typed: 'Núñez' },
    // The same letter, stored as one sign and typed as two.
    { called: '\u0160imi\u0107', typed: 'S\u030Cimic' },
  ].map(({ called, typed }) => ({
    when: `"${typed}" is typed for ${called}`,
    steps: [sql(`update player_accounts set display_name = '${called}' where handle = 'ben'`), search(typed)],
    gives: ['ben'],
  })),
  {
    when: 'roster names: a handle, a profile name with and without its accents, and one that two players have',
    steps: [
      sql(`update player_accounts set display_name = 'Robin' where handle in ('cleo', 'dan')`),
      sql(`update player_accounts set display_name = 'Robín' where handle = 'ben'`),
      ({ ana }) => ana.rpc('resolve_player_accounts', { p_names: ['@BEN', 'robín', 'Robin', 'Àna'] }),
    ],
    gives: [
      { input: '@BEN', ...ben, display_name: 'Robín' },
      { input: 'robín', ...ben, display_name: 'Robín' },
      { input: 'Robin', handle: null, display_name: null, avatar_url: null, aura_color: null },
      { input: 'Àna', ...ben, handle: 'ana', display_name: 'Ana' },
    ],
  },
  {
    when: 'a profile is removed: its team, decks and points go, the sign-in stays',
    steps: [
      sql(`insert into points_ledger (org_id, account_handle, points) values ('${HARBOUR}', 'ana', 4)`),
      sql(`delete from player_accounts where handle = 'ana'`),
      sql(`select (select count(*)::int from points_ledger) as points, (select role from team_members where name = 'Ben') as ben,
        (select count(*)::int from decks where name like 'ana%') as decks,
        (select count(*)::int from auth.users where email like 'ana%') as sign_ins`),
    ],
    gives: [{ points: 0, ben: 'captain', decks: 0, sign_ins: 1 }],
  },
]);
