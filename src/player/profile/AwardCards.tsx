/*
 * Turns award rows into lists of events with a chip for each award. Both cards bring their data
 * into the same event shape and hand it to one list component, which draws the chips for each
 * event. Team awards come through groupAwards, while a player's own results are mapped here. A
 * card with no events left draws nothing.
 */
import type { OtherAwardRow, PublicResultRow, WonAward } from '../../backend/players/publicProfile';
import { AWARD_CATALOG, AWARD_ORDER } from '../../engine/stats/awardCatalog';
import { Card } from '../../kit/layout/Card';
import { groupAwards, isAwardKey } from '../../kit/people/groupAwards';
import { awardChipStyle, hintTextStyle } from '../../kit/style/styleTokens';
import { formatDay } from '../../shared/dates';

/**
 * The common shape of both sources. The key identifies the row in the list; name and date may be
 * null, which gives "Event" and no date.
 */
type AwardEvent = { key: string; e: string | null; d: string | null; aw: WonAward[] };

/** The awards of one event. What a newer server knows beyond them is left out. */
export function AwardChips({ list }: { list: readonly WonAward[] }) {
  // Walking the fixed order rather than the list sorts the chips and drops unknown keys in one go.
  // An award won twice stays twice, which is why the chips below are keyed by index.
  const awards = AWARD_ORDER.flatMap((key) => list.filter(({ k }) => k === key).map(({ p }) => ({ key, p })));
  if (awards.length === 0) return null;
  return (
    <div className="bx-row">
      {awards.map(({ key, p }, index) => {
        const { title, emoji } = AWARD_CATALOG[key];
        // Used only when p is set; the chip then also carries the short "prov." mark.
        const mayChange = `${title} — provisional: some points had no finish type, so this could still change`;
        return (
          <span key={index} style={awardChipStyle(p)} title={p ? mayChange : title}>
            <span aria-hidden="true">{emoji}&nbsp;</span>
            {title}
            {p && <span style={{ opacity: 0.7 }}>&nbsp;· prov.</span>}
          </span>
        );
      })}
    </div>
  );
}

function AwardEventRows({ events }: { events: readonly AwardEvent[] }) {
  return (
    <ul className="kvt-list">
      {events.map(({ key, e, d, aw }) => (
        <li key={key} className="kvt-line">
          <div className="kvt-line__text bx-stack bx-stack--tight">
            <span>
              <span className="kvt-line__name">{e || 'Event'}</span>
              {d && <span className="kvt-line__note">{formatDay(d)}</span>}
            </span>
            <AwardChips list={aw} />
          </div>
        </li>
      ))}
    </ul>
  );
}

/** What a player won for themselves at team events. */
export function TeamEventAwardsCard({ list }: { list: readonly OtherAwardRow[] | undefined }) {
  const events = groupAwards(list);
  if (events.length === 0) return null;
  return (
    <Card title="Team event awards" padded={false}>
      <AwardEventRows events={events} />
      <p style={{ ...hintTextStyle, padding: '0 var(--pad-card) var(--space-3)' }}>
        Individual awards from team events, confirmed by the organizer.
      </p>
    </Card>
  );
}

type PlayerAwardsCardProps = {
  results: readonly PublicResultRow[] | undefined;
  other: readonly OtherAwardRow[] | undefined;
};

/** Every award of a player, event by event. */
export function PlayerAwardsCard({ results = [], other }: PlayerAwardsCardProps) {
  // Unknown awards go here already, so that the next step can tell whether an event has anything
  // to show. The fallback key is the place in the full results: the third row without an id is
  // "r2", even if the rows before it drop out.
  const own = results.map(({ tournament_id, event_name, event_date, awards }, index) => ({
    key: tournament_id || `r${index}`,
    e: event_name,
    d: event_date,
    aw: (awards ?? []).filter(({ k }) => isAwardKey(k)),
  }));
  // Without this filter an event with no known award would stand there as a bare name. Own results
  // come first, then the grouped ones; the two are not sorted together by date.
  const events = [...own.filter(({ aw }) => aw.length > 0), ...groupAwards(other)];
  if (events.length === 0) return null;
  return (
    <Card title="🏅 Awards" padded={false}>
      <AwardEventRows events={events} />
    </Card>
  );
}
