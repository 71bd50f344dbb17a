/*
 * Stores played demo events in the database. storeEvent has playDemoEvent produce a log, then
 * writes the tournament with its public snapshot, the log itself and the community post.
 * recordFinishedEvent builds on that for an event played to its end: it adds the players and
 * passes points, careers, match records and awards to the database's procedures through the given
 * call. All of it runs in the caller's transaction, and the tournament row has to come first
 * because the season is read from it.
 */
import type { Transaction } from '@electric-sql/pglite';
import { DEFAULT_CHAMPIONSHIP_POINTS } from '../../../src/engine/bracket/championshipPointsByEntry';
import { buildLiveSnapshot } from '../../../src/engine/feed/buildLiveSnapshot';
import { defaultTournamentConfig } from '../../../src/engine/presets/soloDefaults';
import { awardsByHandle } from '../../../src/engine/stats/awardsByHandle';
import { careerRows, matchRecords } from '../../../src/engine/stats/careerRecords';
import { eventStats } from '../../../src/engine/stats/eventStats';
import { pointsAwards } from '../../../src/engine/stats/pointsAwards';
import { todayLocalDate } from '../../../src/shared/dates';
import { insert, rowsOf, type Call } from './callAs';
import { DEMO_COMMUNITY, DEMO_FINISHED_EVENT } from './ids';
import { COMPETED, deckOf, handleOf, PLAYERS } from './people';
import { playDemoEvent } from './playDemoEvent';

/**
 * Without openRound the event is played to its end; with it, the post is marked live instead of
 * completed.
 */
type PlayedEvent = { id: string; name: string; startsAt: number; openRound?: number };

/** An event's log, its public document and its post, as its desk has sent them. */
export async function storeEvent(tx: Transaction, { id, name, startsAt, openRound }: PlayedEvent) {
  const header = { id, orgId: DEMO_COMMUNITY, name, config: defaultTournamentConfig() };
  // Only the first COMPETED people enter, each with one deck; their order here becomes their seed.
  const entrants = PLAYERS.slice(0, COMPETED).map(([player, auraColor, , blades]) => ({
    name: player,
    handle: handleOf(player),
    auraColor,
    decks: [deckOf('Main', blades)],
  }));
  const { ops, tournament: event, championId, broadcast } = playDemoEvent(header, entrants, startsAt, openRound);
  // Scoring and tiebreakers have columns of their own; what is left of the config goes into
  // format.
  const { scoring, tiebreakerChain, ...format } = header.config;
  const org = { name: 'Harbour Bladers', verified: true, logo: null, sponsor: null };
  // The log is never empty, as every entrant's registration is in it. Its last entry dates the
  // snapshot, which therefore does not depend on when this runs.
  const updatedAt = ops.at(-1)!.wallClock;
  const snapshot = buildLiveSnapshot(event, { slug: id, championId, broadcast, awards: true, org, updatedAt });

  await insert(tx, 'tournaments', {
    id,
    org_id: DEMO_COMMUNITY,
    name,
    format,
    scoring_rules: scoring,
    tiebreaker_chain: tiebreakerChain,
    snapshot: { pv: 3, pvAt: Date.parse(updatedAt), ...snapshot },
    public_slug: id,
    created_at: new Date(startsAt).toISOString(),
  });
  // One statement for the whole log. The quoted names must match the JSON keys of the ops letter
  // by letter, since Postgres would otherwise fold them to lower case and find nothing.
  await tx.query(
    `insert into op_log (op_id, tournament_id, device_id, lamport, type, payload, wall_clock)
     select "opId", "tournamentId", "deviceId", lamport, type, payload, "wallClock"
     from jsonb_to_recordset($1) as op ("opId" text, "tournamentId" uuid, "deviceId" text, lamport bigint, type text,
       payload jsonb, "wallClock" text)
     order by lamport`,
    [JSON.stringify(ops)],
  );
  // created_at is left to the database here, unlike for the tournament above: addPictures finds
  // its rows by it.
  await insert(tx, 'community_events', {
    org_id: DEMO_COMMUNITY,
    title: name,
    location: 'Pier 7',
    event_date: todayLocalDate(startsAt),
    tournament_id: id,
    status: openRound ? 'live' : 'completed',
    decks_played: 1,
  });
  return { ops, event, championId };
}

/** What the desk sends when the champion is crowned. */
export async function recordFinishedEvent(tx: Transaction, call: Call, startsAt: number) {
  const [id, name] = [DEMO_FINISHED_EVENT, 'Harbour Cup'];
  // No openRound is passed, so the event is played through and has a champion.
  const { ops, event, championId } = await storeEvent(tx, { id, name, startsAt });
  for (const player of event.players) {
    await insert(tx, 'players', { org_id: DEMO_COMMUNITY, id: player.id, display_name: player.displayName });
  }
  const eventDate = todayLocalDate(startsAt);
  const ofEvent = { p_org: DEMO_COMMUNITY, p_tournament_id: id };
  // storeEvent names no season, so the one on the stored row is read back. The id is a constant,
  // not input.
  const [row] = await rowsOf<{ season: string }>(tx, `select season_id as season from tournaments where id = '${id}'`);
  const p_season_id = row!.season;
  await call('award_org_points_sb', {
    ...ofEvent,
    p_awards: pointsAwards(event, DEFAULT_CHAMPIONSHIP_POINTS),
    p_season_id,
  });
  // One call for each career row. Its keys become the procedure's parameter names, so renaming a
  // field of careerRows changes which parameter is called.
  for (const career of careerRows(event)) {
    await call('record_player_result_sb', {
      p_tournament_id: id,
      p_org_id: DEMO_COMMUNITY,
      p_event_name: name,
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
  // The procedure takes them for played just now.
  const playedAt = new Date(startsAt).toISOString();
  // Moves the records by the distance between now and the start: one stamped now() lands exactly
  // on startsAt, and gaps between records stay as they are. It has to come after they are
  // recorded.
  await tx.query(`update match_records set played_at = played_at - now() + $2::timestamptz where tournament_id = $1`, [
    id,
    playedAt,
  ]);
  await call('record_player_awards', {
    p_tournament_id: id,
    p_event_date: eventDate,
    p_rows: awardsByHandle(eventStats(event, { championId })),
    p_ops_known: ops.length,
    p_rv: 1,
  });
}
