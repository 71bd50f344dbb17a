/*
 * Fills a database with demonstration data inside one transaction, so a failure on the way leaves
 * nothing behind. seedDemo adds a community and its players, and each player comes back with a
 * handle, a deck id and a function that calls procedures in that player's name. The later steps
 * pick players by their place in the list to sign up, form teams, follow and like. Some rows are
 * inserted directly; the rest comes from procedures, and `as` sets the claims before each of them
 * because everybody shares the one transaction. The order of steps matters, above all where a
 * community's join policy changes.
 */
import type { Transaction } from '@electric-sql/pglite';
import { DEFAULT_CHAMPIONSHIP_POINTS } from '../../src/engine/bracket/championshipPointsByEntry';
import { buildLiveSnapshot } from '../../src/engine/feed/buildLiveSnapshot';
import type { EntryDeck } from '../../src/engine/model/event';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { awardsByHandle } from '../../src/engine/stats/awardsByHandle';
import { careerRows, matchRecords } from '../../src/engine/stats/careerRecords';
import { eventStats } from '../../src/engine/stats/eventStats';
import { pointsAwards } from '../../src/engine/stats/pointsAwards';
import { todayLocalDate } from '../../src/shared/dates';
import type { Database } from './openDatabase';
import { playDemoEvent } from './playDemoEvent';

/**
 * The ids are fixed, so that separate steps can name the same rows. This one also tells seedDemo
 * whether it has run before.
 */
const DEMO_COMMUNITY = 'de300000-0000-4000-8000-000000000001';
export const DEMO_FINISHED_EVENT = 'de300000-0000-4000-8000-000000000002';
export const DEMO_POST = 'de300000-0000-4000-8000-000000000003';
export const DEMO_TEAM_POST = 'de300000-0000-4000-8000-000000000004';
const NIGHT_COMMUNITY = 'de300000-0000-4000-8000-000000000005';
const GRAND_POST = 'de300000-0000-4000-8000-000000000006';

const DAY = 86_400_000;

/** Name, colour, motto, and the blades of the first deck. */
const PLAYERS: [name: string, aura: string, tagline: string, blades: string[]][] = [
  ['Mika Sato', '#3FA7FF', 'Let it rip, then let it spin', ['Wizard Rod', 'Phoenix Wing', 'Shark Edge']],
  ['Noor Haddad', '#FF5C5C', 'Xtreme or nothing', ['Cobalt Dragoon', 'Dran Buster', 'Hells Chain']],
  ['Leo Brandt', '#F5B524', 'Wins by half a spin', ['Silver Wolf', 'Knight Shield', 'Wizard Arrow']],
  ['Ines Duarte', '#4CD07D', 'Harbour born', ['Tyranno Beat', 'Unicorn Sting', 'Leon Claw']],
  ['Tomasz Zielinski', '#B07CFF', 'Calm hands', ['Wizard Rod', 'Hells Scythe', 'Rhino Horn']],
  ['Priya Nair', '#FF9F43', 'Burst finisher', ['Dran Sword', 'Shark Edge', 'Weiss Tiger']],
  ['Oskar Lind', '#2ED9C3', 'Here for the rematch', ['Phoenix Rudder', 'Cobalt Drake', 'Sphinx Cowl']],
  ['Amara Okafor', '#FF6FB5', 'Three beys, one plan', ['Impact Drake', 'Ghost Circle', 'Golem Rock']],
  ['Jun Park', '#8AA0B6', 'Counting rotations', ['Silver Wolf', 'Phoenix Wing', 'Viper Tail']],
  ['Sofia Rossi', '#3FA7FF', 'Never the same deck twice', ['Samurai Saber', 'Whale Wave', 'Knight Mail']],
  ['Ben Carter', '#4CD07D', 'Dad of two bladers', ['Dran Dagger', 'Bear Scratch', 'Black Shell']],
  ['Lucía Fernández de la Vega', '#F5B524', 'Long name, short matches', ['Leon Crest', 'Dran Buster', 'Wyvern Gale']],
  ['Emil Novak', '#FF5C5C', 'First season', ['Knight Lance', 'Shinobi Shadow', 'Talon Ptera']],
  ['Yara Santos', '#B07CFF', 'Practice at six', ['Crimson Garuda', 'Hells Hammer', 'Scorpio Spear']],
  ['Finn Kelly', '#2ED9C3', 'Stamina believer', ['Wizard Arrow', 'Clock Mirage', 'Mummy Curse']],
  ['Hana Kim', '#FF9F43', 'Just one more round', ['Meteor Dragoon', 'Shark Scale', 'Tyranno Roar']],
];
/**
 * The first twelve of the sixteen players entered the finished event. The other four have no
 * results from it.
 */
const COMPETED = 12;
const RATCHETS_AND_BITS = [
  ['3-60', 'Flat'],
  ['9-60', 'Ball'],
  ['5-60', 'Rush'],
];
/** A player owns each part once. */
const SPARE_RATCHETS_AND_BITS = [
  ['4-80', 'Point'],
  ['1-60', 'Taper'],
  ['7-60', 'Orb'],
];
/**
 * Each blade once, in the order of its first appearance: 42 in all, because some players share a
 * blade.
 */
const BLADES = [...new Set(PLAYERS.flatMap(([, , , blades]) => blades))];

/**
 * Takes the first word, splits accents from their letters and drops them: "Lucía Fernández de la
 * Vega" becomes "lucia". Two players with the same first name would get the same handle, so first
 * names in this data must differ.
 */
const handleOf = (name: string) => name.split(' ')[0]!.normalize('NFD').replace(/\W/g, '').toLowerCase();

function deckOf(name: string, blades: string[], ratchetsAndBits = RATCHETS_AND_BITS): EntryDeck {
  // A blade's place picks its ratchet and bit. There are three pairs, so a fourth blade would find
  // none and the destructuring would throw.
  const combos = blades.map((blade, at) => {
    const [ratchet, bit] = ratchetsAndBits[at]!;
    return { system: 'BX', blade, ratchet: ratchet!, bit: bit! };
  });
  return { name, combos };
}

/** Shares no part with the first deck, so that a player can enter both. */
function spareDeckOf(blades: string[]): EntryDeck {
  const others = BLADES.filter((blade) => !blades.includes(blade));
  // The first blade must occur in BLADES. Otherwise indexOf gives -1, and the first spare blade
  // would be undefined.
  const start = BLADES.indexOf(blades[0]!);
  // The first player starts at 0 and 39 blades are left, so places 0, 7 and 14 give Cobalt
  // Dragoon, Unicorn Sting and Cobalt Drake. Steps smaller than the list's length keep the three
  // different, and the remainder wraps around for players near the end.
  const spare = [0, 7, 14].map((step) => others[(start + step) % others.length]!);
  return deckOf('Spare', spare, SPARE_RATCHETS_AND_BITS);
}

/**
 * Something to look around in: a community that the first account organizes, its players, an event that is over and two
 * that take sign-ups. Everything goes the way a person would go it, through the procedures. Runs once.
 */
export async function seedDemo(database: Database, now = Date.now()): Promise<void> {
  // The community that marks a finished run is written in the same transaction as all the rest, so
  // after a failure it is gone too and the next start tries again.
  await database.transaction(async (tx) => {
    // The select names no columns; its rows are empty, but their number still answers the
    // question.
    const found = await tx.query('select from organizations where id = $1', [DEMO_COMMUNITY]);
    if (found.rows.length > 0) return;
    // The id decides between accounts made at the same moment, so that the choice is stable.
    const [first] = await rowsOf<{ id: string }>(tx, 'select id from auth.users order by created_at, id limit 1');
    if (!first) throw new Error('The demonstration data needs an account that organizes it.');
    const organizer = as(tx, first.id);

    await insert(tx, 'organizations', {
      id: DEMO_COMMUNITY,
      name: 'Harbour Bladers',
      tag: 'HB',
      accent_color: '#3FA7FF',
      verified: true,
      bio: 'Every second Saturday by the old pier. Everybody is welcome.',
      location: 'Pier 7',
      join_policy: 'open',
    });
    // No role is given, so the column's default applies, unlike the moderator's row in
    // arrangeElsewhere.
    await insert(tx, 'org_staff', { org_id: DEMO_COMMUNITY, user_id: first.id });

    const players = [];
    // The order of PLAYERS is kept, because the later steps choose people by position.
    for (const player of PLAYERS) players.push(await addPlayer(tx, ...player));

    await recordFinishedEvent(tx, organizer, now - 7 * DAY);

    await insert(tx, 'community_events', {
      id: DEMO_POST,
      org_id: DEMO_COMMUNITY,
      title: 'Harbour Open',
      blurb: 'Swiss rounds and a top cut of eight. Bring one deck of three beys.',
      location: 'Pier 7',
      event_date: todayLocalDate(now + 7 * DAY),
      call_time_display: '12:30',
      start_time_display: '13:00',
      decks_played: 1,
    });
    // Thirteen sign up; the first three stay out. This must come before arrangeElsewhere, which
    // marks two of these registrations as paid and dropped.
    for (const { call, deckId } of players.slice(3)) {
      await call('register_for_event', { p_event: DEMO_POST, p_deck_count: 1, p_deck_ids: [deckId] });
    }
    await arrangeElsewhere(tx, players, now);
    await furnishPlayerApp(tx, first.id, players, now);
  });
}

/** What organizers and captains do on the community's own site: a moderator, a paid fee, a drop, teams that sign up. */
async function arrangeElsewhere(tx: Transaction, players: DemoPlayer[], now: number) {
  // Places 13, 14 and 15 of the list. None of them is in a team below.
  const [moderator, payer, dropped] = players.slice(-3);
  await insert(tx, 'org_staff', { org_id: DEMO_COMMUNITY, user_id: moderator!.userId, role: 'moderator' });
  const change = 'update event_registrations set';
  // Both updates filter by person and not by event. That is enough here, because each of the two
  // has a single registration at this point.
  await tx.query(`${change} paid_at = now() where user_id = $1`, [payer!.userId]);
  await tx.query(`${change} dropped_at = now(), drop_reason = 'Signed up twice' where user_id = $1`, [dropped!.userId]);

  await insert(tx, 'community_events', {
    id: DEMO_TEAM_POST,
    org_id: DEMO_COMMUNITY,
    title: 'Harbour Team Cup',
    blurb: 'Three against three: brackets, then a knockout. Bring a reserve if you have one.',
    location: 'Pier 7',
    event_date: todayLocalDate(now + 14 * DAY),
    call_time_display: '10:30',
    start_time_display: '11:00',
    team_size: 3,
    event_format: 'groups',
  });
  // A full team of three. Its id is kept because this team alone asks the community to make it
  // official.
  const asks = await signUpTeam('Pier Pressure', players.slice(0, 3));
  await tx.query('update teams set official_request_org = $1 where id = $2', [DEMO_COMMUNITY, asks]);
  await signUpTeam('Tide Breakers', players.slice(3, 6), [players[6]!]);
  // The invited player takes the third regular place here, so two of the three needed have
  // accepted. In the team before, the invited one comes fourth and is a reserve.
  await signUpTeam('Lighthouse', players.slice(7, 9), [players[9]!]);
  await signUpTeam('The Anchor & Rope Company', players.slice(10, 13));
}

/** The first account plays too: a profile, news, a join request to answer, and events of another community. */
async function furnishPlayerApp(tx: Transaction, firstId: string, players: DemoPlayer[], now: number) {
  await insert(tx, 'organizations', {
    id: NIGHT_COMMUNITY,
    name: 'Night Market Spinners',
    tag: 'NMS',
    accent_color: '#B07CFF',
    verified: true,
    bio: 'After dark, between the noodle stands.',
    location: 'Old Market Hall',
    join_policy: 'apply',
  });
  // The first account already exists, so it gets a profile without addPlayer. giveProfile fills
  // both loadout slots, and the next call empties the second again.
  const robin = await giveProfile(tx, firstId, 'Robin Vale', 'gold', 'Runs the desk, plays the breaks', [
    'Dran Sword',
    'Wizard Rod',
    'Phoenix Wing',
  ]);
  // One deck is set, so that the other can be.
  await robin.call('set_my_loadout', { p_slot1: robin.deckId, p_slot2: null });
  // The reference is the name inserted above in lower case with hyphens, so the two have to change
  // together.
  await robin.call('follow_by_ref', { p_type: 'community', p_ref: 'night-market-spinners' });

  const posts = [
    { title: 'Midnight Warm-up', status: 'live', event_date: todayLocalDate(now), decks_played: 1 },
    {
      id: GRAND_POST,
      title: 'Lantern Grand Tournament',
      blurb: 'The big one of the winter: 64 places, two decks, finals on the stage.',
      event_date: todayLocalDate(now + 24 * DAY),
      call_time_display: '09:00',
      start_time_display: '10:00',
      decks_played: 2,
      downpayment_required: true,
    },
    { title: 'Lantern Rookie Cup', event_date: todayLocalDate(now + 10 * DAY), decks_played: 1 },
  ];
  // The posts have different keys. insert names just those that are there, so a post without an id
  // or a status gets the database's default.
  for (const post of posts) {
    await insert(tx, 'community_events', {
      org_id: NIGHT_COMMUNITY,
      location: 'Old Market Hall',
      ...post,
    });
  }
  // One deck is entered although the event plays two, and the downpayment it requires isn't marked
  // as paid.
  await robin.call('register_for_event', { p_event: GRAND_POST, p_deck_count: 1, p_deck_ids: [robin.deckId] });
  for (const { call } of players.slice(0, 3)) {
    await call('follow_by_ref', { p_type: 'player', p_ref: robin.handle });
    await call('toggle_deck_like', { p_deck: robin.deckId });
  }
  // The policy changes only now because giveProfile makes everybody join this community. Those
  // before came in while it was open; the newcomer on the next line meets 'apply' and leaves a
  // request. Changed earlier, it would make the other players wait for an answer as well.
  await tx.query(`update organizations set join_policy = 'apply' where id = $1`, [DEMO_COMMUNITY]);
  await addPlayer(tx, 'Kai Weber', 'teal', 'New in town', ['Shark Edge', 'Hells Chain', 'Leon Claw']);
}

/** The first player makes the team and signs it up; the invited ones have not accepted yet. */
async function signUpTeam(name: string, [captain, ...mates]: DemoPlayer[], invited: DemoPlayer[] = []) {
  // The captain isn't in the list of members. Mates come before invited players, and the first two
  // of them are regulars, which makes three with the captain; whoever follows is a reserve.
  const { team } = (await captain!.call('create_team', {
    p_name: name,
    p_logo_url: null,
    p_home_org: null,
    p_members: [...mates, ...invited].map(({ handle }, at) => ({ handle, role: at < 2 ? 'player' : 'reserve' })),
    p_override: false,
    p_admin_direct: false,
    p_official: false,
  })) as { team: { id: string } };
  // Each mate answers in their own name. Those in `invited` are left out here, so their
  // invitations stay open.
  for (const { call } of mates) {
    await call('respond_team_invite', { p_team: team.id, p_accept: true, p_override: false });
  }
  const ofEvent = { p_event: DEMO_TEAM_POST };
  // The captain's deck goes in with the team. The mates add theirs afterwards, when the team's
  // entry exists.
  await captain!.call('register_team_for_event', { ...ofEvent, p_team: team.id, p_deck_id: captain!.deckId });
  for (const { call, deckId } of mates) await call('set_team_event_deck', { ...ofEvent, p_deck_id: deckId });
  return team.id;
}

/**
 * `call` is bound to this player's claims, and `deckId` is the main deck, not the spare one.
 */
type DemoPlayer = Awaited<ReturnType<typeof addPlayer>>;

async function addPlayer(tx: Transaction, name: string, aura: string, tagline: string, blades: string[]) {
  // The account has no email address. The database gives the id, and the claims made from it are
  // all that the later calls need.
  const [user] = await rowsOf<{ id: string }>(tx, 'insert into auth.users (email) values (null) returning id');
  return giveProfile(tx, user!.id, name, aura, tagline, blades);
}

async function giveProfile(
  tx: Transaction,
  userId: string,
  name: string,
  aura: string,
  tagline: string,
  blades: string[],
) {
  const call = as(tx, userId);
  // The signature bey is the first combo of the main deck. The deck name is left empty because
  // just that combo is used.
  await call('upsert_my_player_account', {
    p_handle: handleOf(name),
    p_display_name: name,
    p_tagline: tagline,
    p_avatar_url: '',
    p_banner_url: '',
    p_aura_color: aura,
    p_signature_combo: '',
    p_signature_bey: deckOf('', blades).combos[0],
  });
  // Sends no id, as for a deck that doesn't exist yet, and hands back the one from the reply. The
  // decks are public, so that others can like them.
  const saveDeck = async (deck: EntryDeck) => {
    const saved = { p_id: null, p_name: deck.name, p_combos: deck.combos, p_public: true };
    return ((await call('upsert_deck', saved)) as { id: string }).id;
  };
  const deckId = await saveDeck(deckOf('Main', blades));
  const spareId = await saveDeck(spareDeckOf(blades));
  await call('set_my_loadout', { p_slot1: deckId, p_slot2: spareId });
  await call('join_community', { p_org: DEMO_COMMUNITY });
  return { call, deckId, userId, handle: handleOf(name) };
}

/** The event's log, and what its desk sends when the champion is crowned. */
async function recordFinishedEvent(tx: Transaction, call: Call, startsAt: number) {
  const id = DEMO_FINISHED_EVENT;
  const header = { id, orgId: DEMO_COMMUNITY, name: 'Harbour Cup', config: defaultTournamentConfig() };
  // handleOf gives an entrant the same handle as the account made from the same line of PLAYERS.
  // No account id is passed on, so the handle is what the two have in common.
  const entrants = PLAYERS.slice(0, COMPETED).map(([name, auraColor, , blades]) => ({
    name,
    handle: handleOf(name),
    auraColor,
    decks: [deckOf('Main', blades)],
  }));
  // The log and the final state come from the same play, so the snapshot, points, records and
  // awards below agree with the stored ops.
  const { ops, tournament: event, championId, broadcast } = playDemoEvent(header, entrants, startsAt);
  // Scoring and tiebreakers have columns of their own; what is left of the configuration is stored
  // as the format.
  const { scoring, tiebreakerChain, ...format } = header.config;
  const org = { name: 'Harbour Bladers', verified: true, logo: null, sponsor: null };
  // The snapshot carries the time of the last op and not that of the seeding, so it looks as old
  // as the event. The log must have at least one op.
  const updatedAt = ops.at(-1)!.wallClock;
  const snapshot = buildLiveSnapshot(event, { slug: id, championId, broadcast, awards: true, org, updatedAt });

  await insert(tx, 'tournaments', {
    id,
    org_id: DEMO_COMMUNITY,
    name: header.name,
    format,
    scoring_rules: scoring,
    tiebreaker_chain: tiebreakerChain,
    snapshot: { pv: 3, pvAt: Date.parse(updatedAt), ...snapshot },
    public_slug: id,
    created_at: new Date(startsAt).toISOString(),
  });
  // The whole log goes in as one parameter. The quoted names must match the keys of the ops letter
  // by letter: without quotes Postgres would fold "opId" to lower case, find no such key and give
  // null.
  await tx.query(
    `insert into op_log (op_id, tournament_id, device_id, lamport, type, payload, wall_clock)
     select "opId", "tournamentId", "deviceId", lamport, type, payload, "wallClock"
     from jsonb_to_recordset($1) as op ("opId" text, "tournamentId" uuid, "deviceId" text, lamport bigint, type text,
       payload jsonb, "wallClock" text)
     order by lamport`,
    [JSON.stringify(ops)],
  );
  // These are the ids that the event gave its players, not those of their accounts.
  for (const player of event.players) {
    await insert(tx, 'players', { org_id: DEMO_COMMUNITY, id: player.id, display_name: player.displayName });
  }
  const eventDate = todayLocalDate(startsAt);
  await insert(tx, 'community_events', {
    org_id: DEMO_COMMUNITY,
    title: header.name,
    location: 'Pier 7',
    event_date: eventDate,
    tournament_id: id,
    status: 'completed',
    decks_played: 1,
  });

  const ofEvent = { p_org: DEMO_COMMUNITY, p_tournament_id: id };
  // The insert above named no season, so this reads back what the database put there. The
  // procedures below need it.
  const [row] = await rowsOf<{ season: string }>(tx, `select season_id as season from tournaments where id = '${id}'`);
  const p_season_id = row!.season;
  // From here on `call` speaks for the organizer, not for the players whose results are recorded.
  await call('award_org_points_sb', {
    ...ofEvent,
    p_awards: pointsAwards(event, DEFAULT_CHAMPIONSHIP_POINTS),
    p_season_id,
  });
  // One call for each player's row. The row's keys become parameter names, so a new field in
  // careerRows needs a parameter of that name in the procedure, or the call fails.
  for (const career of careerRows(event)) {
    await call('record_player_result_sb', {
      p_tournament_id: id,
      p_org_id: DEMO_COMMUNITY,
      p_event_name: header.name,
      p_event_date: eventDate,
      // isChampion becomes p_is_champion.
      ...Object.fromEntries(
        Object.entries(career).map(([key, value]) => [
          `p_${key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)}`,
          value,
        ]),
      ),
    });
  }
  await call('record_match_records_sb', { ...ofEvent, p_season_id, p_matches: matchRecords(event) });
  // `p_ops_known` is the length of the log from which these statistics were made.
  await call('record_player_awards', {
    p_tournament_id: id,
    p_event_date: eventDate,
    p_rows: awardsByHandle(eventStats(event, { championId })),
    p_ops_known: ops.length,
    p_rv: 1,
  });
}

/**
 * The keys of `values` are the procedure's parameter names, so their order doesn't matter.
 */
type Call = (procedure: string, values: Record<string, unknown>) => Promise<unknown>;

/** Calls procedures as somebody who is signed in. */
function as(tx: Transaction, sub: string): Call {
  return async (procedure, values) => {
    // The setting lasts until the transaction ends or the next call replaces it. Calls must be
    // awaited one after another: with two under way at once, a procedure could run with the other
    // person's claims. The role isn't touched, so direct inserts in between keep the connection's
    // own rights.
    await tx.query(`select set_config('request.jwt.claims', $1, true)`, [JSON.stringify({ sub })]);
    // `{ p_org, p_team }` becomes "p_org => $1,p_team => $2", and the values follow in the same
    // order. Procedure and parameter names enter the text unquoted, so they must be plain
    // identifiers from the code, never input.
    const names = Object.keys(values).map((name, at) => `${name} => $${at + 1}`);
    const [row] = await rowsOf<{ reply: unknown }>(
      tx,
      `select ${procedure}(${names.join()}) as reply`,
      Object.entries(values).map(([name, value]) =>
        // A list is an array of Postgres only where ids are asked for.
        Array.isArray(value) && name !== 'p_deck_ids' ? JSON.stringify(value) : value,
      ),
    );
    // Gives the value of the first row, or undefined when the procedure returns no rows.
    return row?.reply;
  };
}

/**
 * The table's row type turns each JSON value into its column's type. Only the keys of `row` are
 * listed, so omitted columns keep their defaults instead of becoming null. A key whose value is
 * undefined is still listed but vanishes from the JSON, and so is written as null.
 */
async function insert(tx: Transaction, table: string, row: Record<string, unknown>) {
  const columns = Object.keys(row).join();
  const sql = `insert into ${table} (${columns}) select ${columns} from jsonb_populate_record(null::${table}, $1)`;
  await tx.query(sql, [JSON.stringify(row)]);
}

/**
 * The row type is the caller's word; nothing compares it with what the query returns.
 */
async function rowsOf<Row>(tx: Transaction, sql: string, values: unknown[] = []): Promise<Row[]> {
  return (await tx.query<Row>(sql, values)).rows;
}
