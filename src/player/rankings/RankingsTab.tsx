/*
 * Puts the rankings page together: chips choose a metric, and that single piece of state decides
 * the heading, the blurb and the board below. Teams have a board of their own, and all other
 * metrics share PlayerBoard. The explainer, the invitational and the rivalries appear only with
 * the ladder.
 */
import { useState } from 'react';
import type { MyCommunity } from '../../backend/communities/communities';
import { injectSpectrumRingStyle } from '../../kit/people/spectrumRing';
import { classNames } from '../../kit/style/classNames';
import { CommunityRivalries } from './CommunityRivalries';
import { LadderExplainer } from './LadderExplainer';
import { LEADERBOARD_METRICS, type LeaderboardMetric } from './leaderboardMetrics';
import { PlayerBoard } from './PlayerBoard';
import { injectRankingStyle } from './rankingSheet';
import { SeasonInvitational } from './SeasonInvitational';
import { TopTeamsBoard } from './TopTeamsBoard';

/**
 * The community may be null; its link at the bottom appears only when its status is "approved".
 */
type RankingsTabProps = {
  community: MyCommunity | null;
  myHandle: string | null;
  onOpenCommunity: (slug: string) => void;
  onOpenPlayer: (handle: string) => void;
};

/** Who is ahead: one board at a time. */
export default function RankingsTab({ community, myHandle, onOpenCommunity, onOpenPlayer }: RankingsTabProps) {
  injectRankingStyle();
  injectSpectrumRingStyle();
  // Holds the entry of LEADERBOARD_METRICS itself, not a copy. The chips find the chosen one with
  // ===, so a copy with equal fields would leave none of them marked.
  const [metric, setMetric] = useState<LeaderboardMetric>(LEADERBOARD_METRICS[0]);
  const isLadder = metric.id === 'ladder';
  // PlayerBoard is keyed by the metric's id, so choosing another metric mounts a new board instead
  // of reusing the old one with its state. Without the key, rows held from one metric could appear
  // under the heading of the next.
  return (
    <>
      <div className="kvt-chips">
        {LEADERBOARD_METRICS.map((each) => (
          <button
            key={each.id}
            type="button"
            aria-current={each === metric ? 'page' : undefined}
            className={classNames('kvt-chip', each === metric && 'kvt-chip--here')}
            onClick={() => setMetric(each)}
          >
            {each.label}
          </button>
        ))}
      </div>
      <section className="kvt-section">
        <div className="kvt-section__head">
          <h2>🏆 {metric.label}</h2>
        </div>
        <p className="bx-hint">{metric.blurb}</p>
      </section>
      {isLadder && <LadderExplainer />}
      {metric.id === 'teams' ? (
        <TopTeamsBoard />
      ) : (
        <PlayerBoard key={metric.id} metric={metric} myHandle={myHandle} onOpenPlayer={onOpenPlayer} />
      )}
      {isLadder && <SeasonInvitational onOpenPlayer={onOpenPlayer} />}
      {isLadder && <CommunityRivalries />}
      {community?.status === 'approved' && (
        <button type="button" className="kvt-line kvt-linkcard" onClick={() => onOpenCommunity(community.slug)}>
          <span className="kvt-line__text">
            <span className="kvt-line__name">{community.name} rankings</span>
            <span className="kvt-line__note">Season + all-time standings</span>
          </span>
          Open →
        </button>
      )}
    </>
  );
}
