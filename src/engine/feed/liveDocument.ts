/*
 * Assembles the public document that 1v1 and team events share. The featured round and whether the
 * knockout is still gated decide the phase, and with it which fields appear: history in the first
 * phase, the recap and awards once there is a champion. What differs between the kinds of event
 * comes in through the parts, partly as finished values and partly as callbacks asked for a match,
 * a bracket cell or an entry. Undefined marks a field to leave out, while null is a value that
 * readers of the document get.
 */
import { bracketCell, buildBracketModel, type BracketMatch, type BracketRound } from '../bracket/buildBracketModel';
import { settledPlace } from '../bracket/openPlaces';
import type { FinalPlace } from '../bracket/finalPlaces';
import { knockoutRecord, lastKnockoutResult, playerHistory } from '../bracket/playerHistory';
import type { EventState, Match, Round } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import { swissStageRounds } from '../pairing/eventShape';
import { featuredRound, knockoutHeadline } from './featuredRound';
import { feedEntries } from './feedEntries';
import { liveAwards } from './liveAwards';
import type {
  LiveAura,
  LiveBracket,
  LiveBracketMatch,
  LiveHistoryMatch,
  LiveMatch,
  LiveRecapRow,
  LiveRunRow,
  LiveSnapshotBody,
  LiveSnapshotOptions,
  LiveStandingRow,
} from './liveSnapshot';
import { withoutAbsent } from './withoutAbsent';

const HISTORY_ROUNDS_MAX = 8;

export const PLAIN_AURA: LiveAura = { level: 0, color: 'gold', title: null };

/** What 1v1 and team events fill in differently. */
type LiveParts = {
  standings: LiveStandingRow[];
  /** "Swiss Round", "Group stage · Round": the number follows. */
  firstPhaseHeadline: string;
  /** "Swiss", "RR" or "Group", as in "RR R2". */
  firstPhaseShort: string;
  /**
   * Spread over the common fields of a match, so a key returned here replaces the common one.
   */
  matchFields: (match: Match) => Partial<LiveMatch>;
  /**
   * Spread last here too, over the common fields of a bracket cell.
   */
  cellFields: (cell: BracketMatch) => Partial<LiveBracketMatch>;
  auraOf: (entryId: string) => LiveAura;
  /**
   * Read only for the recap, which skips places that are not settled yet.
   */
  places: readonly FinalPlace[];
  recapFields: (entryId: string) => Pick<LiveRecapRow, 'handle' | 'decks' | 'finishes' | 'members'>;
} & Pick<LiveSnapshotBody, 'team' | 'stages' | 'race'>;

/** The document of either kind of event, its fields in their public order. */
export function liveDocument(event: EventState, options: LiveSnapshotOptions, parts: LiveParts): LiveSnapshotBody {
  const { championId, broadcast } = options;
  const { placements = 0, scoring } = event.config;
  const { featured, gated } = featuredRound(event, options);
  const knockout = hasKnockout(event);
  // A champion completes the event whatever else holds. A gated knockout still reads as the first
  // phase, in step with the bracket, which is null until then.
  const phase = championId ? 'complete' : knockout && !gated ? 'knockout' : 'swiss';
  const { nameOf } = feedEntries(event);
  // An event without a knockout can have a champion, but then has neither a record nor a final to
  // show for it.
  const lastResult = championId && knockout ? lastKnockoutResult(event, championId) : null;
  const headline = (round: Round) =>
    round.stage === 'swiss' ? `${parts.firstPhaseHeadline} ${round.roundNumber}` : knockoutHeadline(event, round);

  // Compared by identity, so the featured round must be the event's own object; a copy would show
  // up both as the current round and in the history.
  const earlier = swissStageRounds(event).filter((round) => round !== featured);
  // Keeps the end of the list: of ten earlier rounds the first two are dropped.
  const history = earlier.slice(-HISTORY_ROUNDS_MAX).map((round) => ({
    label: headline(round),
    matches: round.matches.map((match) => historyMatch(event, match)),
  }));

  // The number of awarded places is told only above three: 3 leaves the field out, 4 writes 4. The
  // race and the awards exclude each other, since one needs an event without a champion and the
  // other a champion as well as the option.
  return withoutAbsent({
    slug: options.slug,
    name: event.name,
    updatedAt: options.updatedAt,
    phase,
    currentRound: featured
      ? {
          label: headline(featured),
          matches: featured.matches.map((match) =>
            withoutAbsent({ ...liveMatch(event, match), ...parts.matchFields(match) }),
          ),
        }
      : null,
    history: phase === 'swiss' && history.length > 0 ? history : undefined,
    standings: parts.standings,
    champion: championId ? nameOf(championId) : null,
    championRecord: championId && knockout ? knockoutRecord(event, championId) : null,
    championFinal: lastResult && {
      scoreFor: lastResult.scoreFor,
      scoreAgainst: lastResult.scoreAgainst,
      opponent: nameOf(lastResult.opponentId),
    },
    firstTo: scoring.firstTo,
    org: options.org,
    bracket: gated ? null : liveBracket(event, parts),
    cutReveal: broadcast ? gated : undefined,
    recap:
      phase === 'complete'
        ? parts.places
            .filter(({ place }) => settledPlace(event, place) !== null)
            .map((place) => recapRow(event, place, parts))
        : undefined,
    awarded: placements > 3 ? placements : undefined,
    team: parts.team,
    stages: parts.stages,
    race: phase === 'complete' ? undefined : parts.race,
    awards: phase === 'complete' && options.awards ? liveAwards(event, championId) : undefined,
  } satisfies LiveSnapshotBody);
}

function liveMatch(event: EventState, match: Match): LiveMatch {
  const { nameOf, seedOf, avatarOf } = feedEntries(event);
  const { id, status, playerAId, playerBId, isBye } = match;
  const { scoreA, scoreB, winner } = bracketCell(match, event.config.scoring);
  // Side b of a bye is null, where nameOf would give a dash for an open side. Avatars are optional
  // in the format, so a missing one must become undefined.
  return {
    id,
    status,
    aName: nameOf(playerAId),
    bName: isBye ? null : nameOf(playerBId),
    aSeed: seedOf(playerAId),
    bSeed: isBye ? null : seedOf(playerBId),
    scoreA,
    scoreB,
    winner,
    isBye,
    aAvatar: avatarOf(playerAId) ?? undefined,
    bAvatar: isBye ? undefined : (avatarOf(playerBId) ?? undefined),
    wo: match.wo && 1,
  };
}

/**
 * Built from the common fields alone: what matchFields adds to the current round does not reach
 * the history.
 */
function historyMatch(event: EventState, match: Match): LiveHistoryMatch {
  const { aName, aSeed, bName, bSeed, scoreA, scoreB, winner, wo } = liveMatch(event, match);
  return withoutAbsent({ a: aName, as: aSeed, b: bName, bs: bSeed, sa: scoreA, sb: scoreB, w: winner, wo });
}

function liveBracket(event: EventState, { auraOf, cellFields }: LiveParts): LiveBracket | null {
  const model = buildBracketModel(event);
  if (!model) return null;
  const { nameOf, seedOf, avatarOf } = feedEntries(event);
  // An open slot keeps a null name instead of the dash and gets the plain aura. Aura titles are
  // blanked for the whole bracket; level and color stay.
  const side = (id: string | null) => ({
    name: id && nameOf(id),
    seed: seedOf(id),
    aura: id ? { ...auraOf(id), title: null } : PLAIN_AURA,
    avatar: avatarOf(id),
  });
  const liveRounds = (rounds: BracketRound[]) =>
    rounds.map((round) => ({
      ...round,
      matches: round.matches.map((cell): LiveBracketMatch => {
        const { id, status, aId, bId, scoreA, scoreB, winner, isBye } = cell;
        const shown = { id, status, a: side(aId), b: side(bId), scoreA, scoreB, winner, isBye };
        return withoutAbsent({ ...shown, ...cellFields(cell) });
      }),
    }));
  return {
    format: model.format,
    size: model.size,
    winners: liveRounds(model.winners),
    losers: liveRounds(model.losers),
    grandFinal: liveRounds(model.grandFinal),
    bronze: liveRounds(model.bronze),
    placements: liveRounds(model.placements),
  };
}

const OUTCOME_LETTERS = { win: 'w', loss: 'l', draw: 'd', bye: 'b' } as const;

function recapRow(event: EventState, { playerId, place }: FinalPlace, parts: LiveParts): LiveRecapRow {
  const { nameOf, seedOf, avatarOf } = feedEntries(event);
  const run = playerHistory(event, playerId).flatMap((row): LiveRunRow[] => {
    // A pending match has no outcome letter and so no row.
    if (row.result === 'pending') return [];
    const isFirstPhase = row.stage === 'swiss';
    // First-phase labels swap their prefix for that of the event: with "RR" as the short form,
    // "Swiss R2" becomes "RR R2". Knockout labels stay as they are.
    return [
      withoutAbsent({
        r: isFirstPhase ? row.roundLabel.replace(/^Swiss R/, `${parts.firstPhaseShort} R`) : row.roundLabel,
        vs: row.opponentId && nameOf(row.opponentId),
        sf: row.pointsFor,
        sa: row.pointsAgainst,
        o: OUTCOME_LETTERS[row.result],
        wo: row.wo && (1 as const),
      }),
    ];
  });
  // Fields that this kind of event does not fill are undefined and drop out of the row.
  const { handle, decks, finishes, members } = parts.recapFields(playerId);
  return withoutAbsent({
    place,
    name: nameOf(playerId),
    seed: seedOf(playerId),
    handle,
    avatar: avatarOf(playerId) ?? undefined,
    decks,
    run,
    finishes,
    members,
  });
}
