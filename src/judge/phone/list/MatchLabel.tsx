/*
 * Turns one match into what a judge reads before picking it: two stacked rows with logos for a
 * team match, or a single "name vs name" text for two players. Both forms read a side's name,
 * number and score through the same helper, and both can carry a note that someone else is
 * scoring. Nothing here keeps state: it all follows from the match passed in.
 */
import type { ReactNode } from 'react';
import type { Side } from '../../../engine/model/event';
import { mutedTextStyle } from '../../../kit/style/styleTokens';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { TeamLogo } from './TeamLogo';
import { teamMatchLabel } from './teamMatchLabel';

const sideOf = (match: JudgeMatch, side: Side) =>
  side === 'a'
    ? { name: match.aName, no: match.aNo, score: match.aScore, logo: match.aLogo }
    : { name: match.bName, no: match.bNo, score: match.bScore, logo: match.bLogo };

/**
 * The score shows once either side has points: at 3 to 0 the trailing team's row reads 0, while at
 * 0 to 0 neither row has a number.
 */
export function TeamRowLabel({ match, side, size }: { match: JudgeMatch; side: Side; size: number }) {
  const { name, no, score, logo } = sideOf(match, side);
  return (
    <span className="kvt-team-row">
      <TeamLogo name={name} logo={logo} size={size} />
      {no !== undefined && <span className="kvt-pair__no">T{no} </span>}
      <b>{name}</b>
      {match.aScore + match.bScore > 0 && <span className="kvt-pair__no">{score}</span>}
    </span>
  );
}

function Player({ match, side, children }: { match: JudgeMatch; side: Side; children?: ReactNode }) {
  const { name, no } = sideOf(match, side);
  return (
    <b className="kvt-player">
      {no !== undefined && <span className="kvt-pair__no">#{no} </span>}
      <span>
        {name}
        {children}
      </span>
    </b>
  );
}

/** Who plays, as the list and its question show it. `holder`: another judge who has the match. */
export function MatchLabel({ match, size, holder }: { match: JudgeMatch; size: number; holder?: string | null }) {
  const scoring = holder && `${holder} is scoring`;
  if (match.tb) {
    return (
      <span>
        <TeamRowLabel match={match} side="a" size={size} />
        <TeamRowLabel match={match} side="b" size={size} />
        {scoring && <span className="kvt-pair__note">{scoring}</span>}
        <span style={{ ...mutedTextStyle, display: 'block', marginTop: 6 }}>{teamMatchLabel(match)}</span>
      </span>
    );
  }
  // False at 0 to 0, which React renders as nothing, so the dot below appears only between a score
  // and a holder.
  const score = match.aScore + match.bScore > 0 && `${match.aScore}–${match.bScore}`;
  return (
    <span>
      <Player match={match} side="a">
        {' '}
        <span className="kvt-pair__vs">vs</span>
      </Player>{' '}
      <Player match={match} side="b" />
      <span className="kvt-pair__note kvt-pair__note--kept">
        <b>{score}</b>
        {score && scoring && ' · '}
        {scoring}
      </span>
    </span>
  );
}
