/*
 * Turns the event, and what the desk knows beside it, into the list of open matches that goes out
 * to judges. One pass over the rounds gives every listed match a common part, then adds either
 * player fields or team fields. Whether a judge holds the match is passed down to the helpers,
 * which leave decks out while nobody does. Team matches whose round has the repick rule are
 * gathered apart and sent as mx.
 */
import type { EventState, Match, MatchClaim, Round, Side, TeamEvent } from '../../engine/model/event';
import { findTeam, findTeamNote, isTeamEvent } from '../../engine/model/findInEvent';
import { untypedPoints } from '../../engine/ops/matchPoints';
import { registrationNumbers } from '../../engine/roster/registrationNumbers';
import { inRoundOne, roundOneDeckCheckInfo } from '../../engine/roster/roundOneDeckCheckInfo';
import { matchResult } from '../../engine/standings/matchResult';
import { boardRules, type BoardRules } from '../../engine/team/boardRules';
import { compactImageRef } from '../../shared/imageRef';
import {
  SNAPSHOT_VERSION,
  type BoardOnRecord,
  type JudgeDeckCheck,
  type JudgeMatch,
  type JudgeRoster,
  type JudgeSnapshot,
} from '../channel/judgeSnapshot';

const RECENT_TAPS = 12;

/** What this desk knows beside the event. */
type DeskView = {
  /** The judge who holds each match. */
  holders: ReadonlyMap<string, MatchClaim>;
  /**
   * Undefined leaves the match at the event's own firstTo.
   */
  raceOverrideOf: (matchId: string) => number | undefined;
  /** 0 while the live boards are off. */
  liveNowVersion: number;
  isOver: boolean;
  /** Where the image service hands out its pictures. */
  imageBase: string;
};

/** Every match that judges can score now. JSON leaves out what is undefined here. */
export function buildJudgeSnapshot(event: EventState, desk: DeskView): JudgeSnapshot {
  const { scoring } = event.config;
  const entries = new Map(event.players.map((entry) => [entry.id, entry]));
  const numbers = registrationNumbers(event.players);
  // Decided once for the whole list: after round one no match gets deck checks, held or not.
  const deckChecksOf = inRoundOne(event) ? deckChecksIn(event) : () => undefined;
  const matches: JudgeMatch[] = [];
  const repicked: JudgeMatch[] = [];

  for (const round of event.rounds) {
    // Asked for each round, since rounds of one event can differ: 3 boards in the Swiss rounds,
    // say, and 5 in the final. Null leads to the player fields below.
    const rules = isTeamEvent(event) ? boardRules(event, round) : null;
    for (const match of round.matches) {
      const { id, playerAId, playerBId } = match;
      // A match without both players can't be scored yet, and a final one no longer needs a judge.
      if (match.isBye || !playerAId || !playerBId || match.status === 'final') continue;
      const { aGamePoints: aScore, bGamePoints: bScore } = matchResult(match, scoring);
      const holder = desk.holders.get(id);
      // A player id with no entry still yields a match, with a dash for the name. The taps are the
      // last 12 by position in the list, so new ones must be appended at its end.
      const common = {
        id,
        aName: entries.get(playerAId)?.displayName || '—',
        bName: entries.get(playerBId)?.displayName || '—',
        aNo: numbers.get(playerAId),
        bNo: numbers.get(playerBId),
        aScore,
        bScore,
        stage: round.stage,
        done: false,
        judgedBy: holder?.name,
        judgedById: holder?.id,
        recentTaps: unlessEmpty(match.taps?.slice(-RECENT_TAPS).map((tap) => tap.id)),
      } satisfies Partial<JudgeMatch>;
      // Rules exist only for team events; the second check is there for the types, so that the
      // event can be passed on as a TeamEvent.
      if (rules && isTeamEvent(event)) {
        // The team's own logo comes first; the entry's avatar steps in when there is none or it
        // has no compact form.
        const logoOf = (entryId: string) =>
          compactImageRef(findTeam(event, entryId)?.logoUrl, desk.imageBase) ??
          compactImageRef(entries.get(entryId)?.avatarUrl, desk.imageBase);
        // Version 0 becomes undefined, so nw is absent while the live boards are off.
        const shown = {
          aLogo: logoOf(playerAId),
          bLogo: logoOf(playerBId),
          nw: desk.liveNowVersion || undefined,
        } satisfies Partial<JudgeMatch>;
        const ofTeams = teamFields(event, round, match, rules, holder !== undefined);
        // Kept out of `matches`, so a reader that knows only that list doesn't see these.
        (rules.repick ? repicked : matches).push({ ...common, ...ofTeams, ...shown });
      } else {
        // Counts of 0 are turned into undefined and drop out; an override of 0 would stand,
        // because ?? replaces only null and undefined.
        const ofPlayers = {
          firstTo: desk.raceOverrideOf(id) ?? scoring.firstTo,
          deckChecks: deckChecksOf(match, holder !== undefined),
          una: untypedPoints(match, aScore, bScore, scoring.finishPoints) || undefined,
          penA: match.finishesA?.penalty || undefined,
          penB: match.finishesB?.penalty || undefined,
        } satisfies Partial<JudgeMatch>;
        matches.push({ ...common, ...ofPlayers });
      }
    }
  }
  return {
    tournamentName: event.name,
    finishPoints: scoring.finishPoints,
    matches,
    v: SNAPSHOT_VERSION,
    mx: unlessEmpty(repicked),
    over: desk.isOver ? 1 : undefined,
  };
}

/** Everybody on the channel can read the list: decks stay out of it until a judge holds the match. */
function deckChecksIn(event: EventState) {
  return ({ playerAId, playerBId }: Match, isHeld: boolean): JudgeDeckCheck[] | undefined => {
    const checkOf = (side: Side, playerId: string | null): JudgeDeckCheck[] => {
      // An empty slot, or a player without deck check information, adds nothing for that side.
      const item = playerId && roundOneDeckCheckInfo(event, playerId);
      if (!item) return [];
      const { entryLabel, deckName, otherLabel, otherDeckName } = item;
      // For a held match the array has one element, so cw is undefined and drops out. Otherwise
      // the check still goes out with its names, but with empty combos and cw 1.
      const [combos, cw] = isHeld ? [item.combos] : [[], 1 as const];
      return [{ side, playerId, entryLabel, deckName, combos, otherLabel, otherDeckName, cw }];
    };
    return unlessEmpty([...checkOf('a', playerAId), ...checkOf('b', playerBId)]);
  };
}

function teamFields(event: TeamEvent, round: Round, match: Match, rules: BoardRules, isHeld: boolean) {
  const { boards, toWin, lineup } = rules;
  // The note keys its boards by number as text; they go out with n as a number, in ascending
  // order. Without a note both bd and lu are absent.
  const note = findTeamNote(event, match.id);
  // ls is sent only when the lineup differs from the number of boards: 3 for 5 boards gives ls 3,
  // 3 for 3 gives none. ck marks a clinch format outside the knockout stage.
  return {
    tb: 1,
    firstTo: toWin,
    toWin,
    boards,
    ls: lineup === boards ? undefined : lineup,
    ck: round.stage !== 'knockout' && event.format.countTo === 'clinch' ? 1 : undefined,
    g: match.g,
    tableNo: match.tableNo ?? undefined,
    ra: rosterOf(event, match.playerAId, isHeld),
    rb: rosterOf(event, match.playerBId, isHeld),
    bd: unlessEmpty(
      Object.entries(note?.boards ?? {})
        .map(([n, { a, b, pa, pb, winner }]): BoardOnRecord => ({ n: Number(n), a, b, pa, pb, w: winner }))
        .sort((x, y) => x.n - y.n),
    ),
    lu: note?.lineup ? 1 : undefined,
  } satisfies Partial<JudgeMatch>;
}

function rosterOf(event: TeamEvent, entryId: string | null, isHeld: boolean): JudgeRoster {
  const team = entryId ? findTeam(event, entryId) : undefined;
  // A missing team still gives a roster with an empty member list, so ra and rb can be read
  // without a check for absence.
  if (!team) return { m: [] };
  return {
    m: team.members.map(({ mid, name, deck }): JudgeRoster['m'][0] => ({
      mid,
      name,
      d: isHeld ? unlessEmpty(deck) : undefined,
    })),
    cap: team.captainMid || undefined,
    res: team.reserveMid || undefined,
  };
}

/**
 * JSON would keep an empty list, but it drops undefined.
 */
const unlessEmpty = <Item>(list: Item[] | undefined) => (list?.length ? list : undefined);
