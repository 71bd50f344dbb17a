/*
 * Ends an event whose standings name the champion. teamStageSummary supplies the present leader,
 * the ties and the overall order; with a leader there is a crown button, which asks for
 * confirmation and runs store.team.crownFromStandings through useSyncedAction, whose busy state
 * and refusal are shown here. Once the store has a championId, that team is shown instead, with a
 * second crown button if the standings now lead to another. Ties are ordered in lists that write
 * patches to the store, and the new order comes back through the event.
 */
import type { ReactNode } from 'react';
import type { TeamEvent } from '../../../engine/model/event';
import { awardsSummaryLine } from '../../../engine/stats/awardsByHandle';
import { eventStats } from '../../../engine/stats/eventStats';
import { groupLetter } from '../../../engine/team/groupLetter';
import { isTeamSwiss } from '../../../engine/team/teamGroups';
import { teamStageSummary } from '../../../engine/team/teamStageSummary';
import { teamStandings, type OverallTie } from '../../../engine/team/teamStandings';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { errorTextStyle, mutedTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { useSyncedAction } from '../../views/useSyncedAction';
import { entryName } from '../official/officialRoster';
import { TopTeamsRecordStatus } from '../official/TopTeamsRecordStatus';
import { ChampionTeam } from './ChampionTeam';
import { standingsDecideText } from './tiebreakTexts';
import { overallTieOrderPatch } from './tieOrder';
import { TieOrderList } from './TieOrderList';

const SHEET = `
.bx-crown { display: grid; gap: var(--space-3); }
.bx-crown--ready { padding: var(--space-4); border: 1px solid var(--win); border-radius: var(--radius-lg); background: var(--win-soft); }
/* A long team name takes a second line: it is what the press is about. */
.bx-crown__press { height: auto; min-height: 40px; padding-block: 6px; white-space: normal; }
`;

const GO_ALONE = "Couldn't sync with the other desks.\n\nCrown from THIS laptop's standings anyway?";

type CrownFromStandingsProps = {
  t: TeamEvent;
  store: TournamentSession;
  regNo: ReadonlyMap<string, number>;
};

/** The end of an event without a knockout: its table names the champion. */
export function CrownFromStandings({ t, store, regNo }: CrownFromStandingsProps) {
  injectStyleOnce('bx-crown-style', SHEET);
  const { isBusy, refusal, run } = useSyncedAction();
  const { championId } = store;
  // Two ids to keep apart: the store's championId is the team that was crowned, leaderId the one
  // the standings put first now. They differ when a result is corrected after the crown.
  const { championId: leaderId, topTie, ties, topTiedGroups, order } = teamStageSummary(t);
  const isSwiss = isTeamSwiss(t);
  const groupCount = teamStandings(t).length;
  // Compared by reference, so topTie has to be the very object that stands in `ties`; a copy would
  // be listed twice.
  const otherTies = ties.filter((tie) => tie !== topTie);

  function crown(teamId: string) {
    // The awards are worked out as if this team had already been crowned, so the question shows
    // what the press would bring. Cancelling changes nothing.
    const awards = awardsSummaryLine(eventStats(t, { championId: teamId }));
    const question = `Crown ${entryName(t, teamId)} champion? The ${isSwiss ? 'Swiss' : 'round-robin'} standings decide the event — this ends it and saves the final places.\n\n${awards}`;
    if (window.confirm(question)) {
      // The options come from `run` and are passed on as they are. The promise is dropped because
      // a refusal reaches the screen through the hook.
      void run((options) => store.team.crownFromStandings(teamId, options), GO_ALONE);
    }
  }
  const crownButton = (teamId: string, text: string) => (
    <Button type="button" className="bx-crown__press" disabled={isBusy} onClick={() => crown(teamId)}>
      {isBusy ? 'Syncing every desk…' : text}
    </Button>
  );
  const answer = refusal && (
    <p role="alert" style={errorTextStyle}>
      {refusal}
    </p>
  );
  // Serves the tie for 1st and the lower ones alike: the list hands back the ids in their new
  // order, which is stored as a patch under the key of the tie.
  const tieRows = ({ key, ids }: OverallTie) => (
    <TieOrderList
      key={key}
      t={t}
      ids={ids}
      onOrder={(order) => store.team.setTieOrder(overallTieOrderPatch(t.format, key, order))}
    />
  );
  // False when no other tie exists, which also leaves out the card around it in the crowned view.
  const levelPlaces = otherTies.length > 0 && (
    <section className="bx-stack bx-stack--tight">
      <p style={mutedTextStyle}>
        Also level in the final places (same band, win %, board and point difference per match) — placed by team number
        until you order them with ▲▼:
      </p>
      {otherTies.map((tie) => {
        // Counts on the ids of a tie standing next to each other in `order`, best place first.
        // Three teams starting at index 2 give first = 3 and the label "Places 3–5".
        const first = order.indexOf(tie.ids[0]!) + 1;
        return (
          <div key={tie.key}>
            <b>
              Places {first}–{first + tie.ids.length - 1}
            </b>
            {tie.decided && ' · ordered by you'}
            {tieRows(tie)}
          </div>
        );
      })}
    </section>
  );

  // The crowned view returns here and lists only the ties below 1st place; the tie for 1st can be
  // reordered only in the view before the crown.
  if (championId) {
    return (
      <div className="bx-stack">
        <Card glow>
          <div className="bx-crown">
            <ChampionTeam t={t} id={championId} regNo={regNo} label="Champion · the standings decided" />
            {leaderId && leaderId !== championId && (
              <div className="bx-row">
                <p style={errorTextStyle}>
                  A result changed after the crown: the standings now put {entryName(t, leaderId)} 1st.
                </p>
                {crownButton(leaderId, `Crown ${entryName(t, leaderId)} instead`)}
              </div>
            )}
            {answer}
            <TopTeamsRecordStatus t={t} store={store} />
          </div>
        </Card>
        {levelPlaces && <Card>{levelPlaces}</Card>}
      </div>
    );
  }
  // The texts below say that every result is in, but nothing here checks it: the caller should
  // render this only once the first phase is complete.
  return (
    <div className="bx-stack">
      <div className="bx-crown bx-crown--ready">
        <div className="bx-row bx-row--apart">
          <div>
            <b>{isSwiss ? '✓ Swiss done — every round is in.' : '✓ Round robin done — every result is in.'}</b>
            <p className="bx-hint">No knockout: the standings decide the champion and every place.</p>
          </div>
          {leaderId && crownButton(leaderId, `🏆 Crown ${entryName(t, leaderId)}`)}
        </div>
        {topTiedGroups.length > 0 && (
          <p style={errorTextStyle}>
            {firstPlaceText(topTiedGroups, groupCount)} only you can decide — order it with ▲▼ in the table below, then
            crown.
          </p>
        )}
        {answer}
        <p className="bx-hint">{standingsDecideText(groupCount, isSwiss)}</p>
      </div>
      {ties.length > 0 && (
        <Card>
          <div className="bx-stack">
            {topTie && <TopTie tie={topTie}>{tieRows(topTie)}</TopTie>}
            {levelPlaces}
          </div>
        </Card>
      )}
    </div>
  );
}

/**
 * Gives the start of a sentence that the caller finishes with "only you can decide". The brackets
 * are named only when there is more than one.
 */
function firstPlaceText(tiedGroups: number[], groupCount: number): string {
  return groupCount > 1
    ? `1st place in bracket ${tiedGroups.map(groupLetter).join(', ')} is a tie`
    : '1st place is a tie';
}

/**
 * The list stays under the text after a decision too, so that the order can still be changed
 * before the crown.
 */
function TopTie({ tie, children }: { tie: OverallTie; children: ReactNode }) {
  return (
    <section>
      {tie.decided ? (
        <p style={mutedTextStyle}>1st overall was decided by you (▲▼ to change it).</p>
      ) : (
        <p style={errorTextStyle}>
          Tied for 1st overall (same band, win %, board difference and point difference per match). You decide — put
          them in order with ▲▼.
        </p>
      )}
      {children}
    </section>
  );
}
