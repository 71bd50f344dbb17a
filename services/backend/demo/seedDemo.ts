/*
 * Fills a database with demonstration data inside one transaction, so a step that throws leaves
 * nothing behind. Players come first, and their position in the list then decides who competes,
 * signs up, moderates, pays or captains a team. `giveProfile` hands back a `call` that acts as
 * that person, together with a deck and a handle, and the later steps work through these. The
 * order matters: registrations exist before they are marked as paid or dropped, and the join
 * policy changes only after the players have joined. Sign-ins come last.
 */
import type { Transaction } from '@electric-sql/pglite';
import type { EntryDeck } from '../../../src/engine/model/event';
import { todayLocalDate } from '../../../src/shared/dates';
import type { Database } from '../openDatabase';
import { addPictures } from './addPictures';
import { as, insert, rowsOf } from './callAs';
import { recordFinishedEvent, storeEvent } from './events';
import { DEMO_COMMUNITY, DEMO_POST, DEMO_TEAM_POST, GRAND_POST, NIGHT_COMMUNITY, RUNNING_EVENT } from './ids';
import { COMPETED, deckOf, handleOf, PLAYERS, spareDeckOf } from './people';
import { addOrganizer, addSignIn } from './signIns';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

type DemoOptions = { now?: number; loginDomain?: string; /** Without it nobody has a picture. */ images?: string };

/**
 * Something to look around in: a community that the first account organizes, its players, an event that is over, one
 * that runs, and two that take sign-ups. Everything goes the way a person would go it, through the procedures. Runs
 * once.
 */
export async function seedDemo(
  database: Database,
  { now = Date.now(), loginDomain = 'demo.invalid', images }: DemoOptions = {},
): Promise<void> {
  await database.transaction(async (tx) => {
    // The community's row marks that the data is there already. Postgres allows a select without
    // columns, and only the number of rows counts here.
    const found = await tx.query('select from organizations where id = $1', [DEMO_COMMUNITY]);
    if (found.rows.length > 0) return;
    // The oldest account organizes; the id settles a tie, so the choice does not depend on the
    // order of rows.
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
    await insert(tx, 'org_staff', { org_id: DEMO_COMMUNITY, user_id: first.id });

    const players = [];
    // One after the other, since the slices below pick people by their place in PLAYERS.
    for (const player of PLAYERS) players.push(await addPlayer(tx, ...player));

    // Rankings show this year only: an event of the last days of December would be in none of them.
    const newYear = Date.UTC(new Date(now).getUTCFullYear(), 0, 1, 12);
    // On 3 January a week ago would be 27 December, so the later date, noon UTC on 1 January, is
    // taken; on 20 January it is simply 13 January.
    await recordFinishedEvent(tx, organizer, Math.max(now - 7 * DAY, newYear));
    await storeEvent(tx, { id: RUNNING_EVENT, name: 'Harbour Evening', startsAt: now - HOUR, openRound: 2 });
    // Pairs the post of the running event with each of the first COMPETED ids, which gives one
    // checked-in registration per player. The post is looked up by tournament_id, so this has to
    // follow `storeEvent`; without a matching post it would insert nothing and raise no error.
    await tx.query(
      `insert into event_registrations (event_id, user_id, checked_in_at)
       select post.id, player, now() from community_events post, unnest($2::uuid[]) player where tournament_id = $1`,
      [RUNNING_EVENT, players.slice(0, COMPETED).map(({ userId }) => userId)],
    );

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
    for (const { call, deckId } of players.slice(3)) {
      await call('register_for_event', { p_event: DEMO_POST, p_deck_count: 1, p_deck_ids: [deckId] });
    }
    await arrangeElsewhere(tx, players, now);
    await furnishPlayerApp(tx, first.id, players, now);
    if (images) await addPictures(tx, images);
    await addOrganizer(tx, loginDomain);
    // The first player already has an address from `addPlayer`; this replaces it with the one to
    // sign in with. The password comes later, from `newDemoPasswords`.
    await addSignIn(tx, 'player', players[0]!.userId, loginDomain);
  });
}

/** What organizers and captains do on the community's own site: a moderator, a paid fee, a drop, teams that sign up. */
async function arrangeElsewhere(tx: Transaction, players: DemoPlayer[], now: number) {
  // Counted from the end: the last player drops out, the one before has paid, and the third from
  // last moderates.
  const [moderator, payer, dropped] = players.slice(-3);
  await insert(tx, 'org_staff', { org_id: DEMO_COMMUNITY, user_id: moderator!.userId, role: 'moderator' });
  const change = 'update event_registrations set';
  // Goes by person and not by event, so it marks every registration the player has by now. The
  // sign-ups therefore have to come first.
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
  const asks = await signUpTeam('Pier Pressure', players.slice(0, 3));
  await tx.query('update teams set official_request_org = $1 where id = $2', [DEMO_COMMUNITY, asks]);
  await signUpTeam('Tide Breakers', players.slice(3, 6), [players[6]!]);
  // Two have joined and the third is only invited, so this team is still short of the event's team
  // size of three. Tide Breakers has its three, and the invited one is a reserve.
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
  // This account exists already, so `addPlayer` is not needed. It joins the first community as
  // well, while that is still open.
  const robin = await giveProfile(tx, firstId, 'Robin Vale', 'gold', 'Runs the desk, plays the breaks', [
    'Dran Sword',
    'Wizard Rod',
    'Phoenix Wing',
  ]);
  // One deck is set, so that the other can be.
  await robin.call('set_my_loadout', { p_slot1: robin.deckId, p_slot2: null });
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
  for (const post of posts) {
    // Only the grand tournament brings an id, because the registration below names it; the other
    // posts leave theirs to the database.
    await insert(tx, 'community_events', {
      org_id: NIGHT_COMMUNITY,
      location: 'Old Market Hall',
      ...post,
    });
  }
  await robin.call('register_for_event', { p_event: GRAND_POST, p_deck_count: 1, p_deck_ids: [robin.deckId] });
  for (const { call } of players.slice(0, 3)) {
    await call('follow_by_ref', { p_type: 'player', p_ref: robin.handle });
    await call('toggle_deck_like', { p_deck: robin.deckId });
  }
  // `addPlayer` lets everybody it makes join this community. With the policy still open, Kai would
  // become a member at once instead of leaving a request; switched any earlier, the players above
  // would be waiting too.
  await tx.query(`update organizations set join_policy = 'apply' where id = $1`, [DEMO_COMMUNITY]);
  await addPlayer(tx, 'Kai Weber', 'teal', 'New in town', ['Shark Edge', 'Hells Chain', 'Leon Claw']);
}

/** The first player makes the team and signs it up; the invited ones have not accepted yet. */
async function signUpTeam(name: string, [captain, ...mates]: DemoPlayer[], invited: DemoPlayer[] = []) {
  // The captain is not in the member list. The first two others are players and the rest reserves:
  // two mates and one invited, as in Tide Breakers, give player, player, reserve.
  const { team } = (await captain!.call('create_team', {
    p_name: name,
    p_logo_url: null,
    p_home_org: null,
    p_members: [...mates, ...invited].map(({ handle }, at) => ({ handle, role: at < 2 ? 'player' : 'reserve' })),
    p_override: false,
    p_admin_direct: false,
    p_official: false,
  })) as { team: { id: string } };
  for (const { call } of mates) {
    await call('respond_team_invite', { p_team: team.id, p_accept: true, p_override: false });
  }
  const ofEvent = { p_event: DEMO_TEAM_POST };
  // The captain's deck goes along with the registration; the mates name theirs afterwards, when
  // the team's entry is there.
  await captain!.call('register_team_for_event', { ...ofEvent, p_team: team.id, p_deck_id: captain!.deckId });
  for (const { call, deckId } of mates) await call('set_team_event_deck', { ...ofEvent, p_deck_id: deckId });
  return team.id;
}

type DemoPlayer = Awaited<ReturnType<typeof addPlayer>>;

async function addPlayer(tx: Transaction, name: string, aura: string, tagline: string, blades: string[]) {
  // Administrators tell accounts apart by it.
  const email = `${handleOf(name)}@players.example`;
  const [user] = await rowsOf<{ id: string }>(tx, 'insert into auth.users (email) values ($1) returning id', [email]);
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
  const saveDeck = async (deck: EntryDeck) => {
    const saved = { p_id: null, p_name: deck.name, p_combos: deck.combos, p_public: true };
    return ((await call('upsert_deck', saved)) as { id: string }).id;
  };
  const deckId = await saveDeck(deckOf('Main', blades));
  const spareId = await saveDeck(spareDeckOf(blades));
  await call('set_my_loadout', { p_slot1: deckId, p_slot2: spareId });
  await call('join_community', { p_org: DEMO_COMMUNITY });
  // Only the main deck's id goes out, so sign-ups, likes and team entries all use that one; the
  // spare deck is known to the loadout alone.
  return { call, deckId, userId, handle: handleOf(name) };
}
