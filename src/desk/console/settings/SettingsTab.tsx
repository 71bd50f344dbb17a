/*
 * Shows the settings of an event and saves its setup, with the account and organization cards
 * beside it when the cloud is enabled. The setup form lays drafts over the event's config; once a
 * knockout stands, rounds, cut and format are shown from what was drawn instead. A save first asks
 * for the newest event and stops with a notice if that holds something the organizer has not seen.
 * Otherwise it hands over a whole config, after a question if recorded season points are at stake,
 * and sets the drafts to what was saved.
 */
import { useState } from 'react';
import type { Organization, OrgPatch } from '../../../backend/communities/organizations';
import { PLACEMENT_STEPS } from '../../../engine/bracket/bracketPlacements';
import { knockoutMode } from '../../../engine/bracket/eliminationMode';
import { topCutSize } from '../../../engine/bracket/topCutSize';
import type { EventConfig, EventState } from '../../../engine/model/event';
import { hasKnockout } from '../../../engine/model/findInEvent';
import { plannedGroupRounds } from '../../../engine/pairing/drawGroups';
import { eventShape, isDecidedWithoutKnockout } from '../../../engine/pairing/eventShape';
import { Button } from '../../../kit/controls/Button';
import { SelectField } from '../../../kit/fields/SelectField';
import { mergeDraftFields, useDraftFromProp } from '../../../kit/hooks/useDraftFromProp';
import { useUnsavedNotice, type OnUnsaved } from '../../../kit/hooks/useUnsavedNotice';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { warningTextStyle } from '../../../kit/style/styleTokens';
import { jsonEqual } from '../../../shared/jsonEqual';
import { PRIZE_PLACES_LABEL, prizeOptions } from '../format/prizeOptions';
import { canSaveScoring, type ScoringOptions } from '../format/scoringOptions';
import { ScoringOptionsEditor } from '../format/ScoringOptionsEditor';
import { AccountCard } from './AccountCard';
import { OrganizationCard } from './OrganizationCard';

/**
 * Used twice: as a standing warning in the form and as the question before a save that prolongs
 * the event.
 */
const SEASON_POINTS_WINDOW_NOTE =
  'This event’s season points were recorded the moment its last Swiss match was scored, and they keep following the results for 12 hours only. Adding a top cut or more Swiss rounds is fine if the event is decided within those 12 hours — after that, career results and match history still update, but the points stay at the Swiss result until an admin presses “Recalculate points”.';

type SettingsTabProps = {
  tournament: EventState;
  cloudEnabled: boolean;
  newestEvent: () => Promise<EventState>;
  /**
   * Takes the complete config, not a patch, so whatever is passed here replaces settings that this
   * form does not even show.
   */
  onSaveConfig: (config: EventConfig) => void;
  getOrgSettings: () => Promise<Organization | null>;
  saveOrgSettings: (patch: OrgPatch, read: Organization) => Promise<void>;
  onUnsaved: OnUnsaved;
};

export function SettingsTab(props: SettingsTabProps) {
  const { cloudEnabled, getOrgSettings, saveOrgSettings, onUnsaved } = props;
  return (
    <div className={cloudEnabled ? 'desk-columns desk-columns--settings' : 'desk-columns'}>
      {cloudEnabled && <AccountCard />}
      <SetupCard {...props} />
      {cloudEnabled && <OrganizationCard {...{ getOrgSettings, saveOrgSettings, onUnsaved }} />}
    </div>
  );
}

/**
 * Option values are strings, which is why the change handlers turn them back with Number.
 */
const selectable = (values: readonly number[], label: (value: number) => string) =>
  values.map((value) => ({ value: String(value), label: label(value) }));

function SetupCard({ tournament, cloudEnabled, newestEvent, onSaveConfig, onUnsaved }: SettingsTabProps) {
  const { config, rounds } = tournament;
  const { first, ko } = eventShape(tournament);
  const isBracketOnly = first === 'bracket';
  const isRoundRobin = first === 'rr';
  const isSwiss = first === 'swiss';
  // Counts the Swiss rounds that exist, whether or not their matches are finished; fewer than
  // these can no longer be chosen.
  const played = rounds.filter((round) => round.stage === 'swiss').length;
  const knockoutStarted = hasKnockout(tournament);
  // A bye can be final without anyone having played, so it does not bring up the warning about
  // results.
  const hasResults = rounds.some((round) => round.matches.some((match) => match.status === 'final' && !match.isBye));
  // While this holds, the points note is shown, and a save that adds matches asks first.
  const pointsAreRecorded = cloudEnabled && isSwiss && isDecidedWithoutKnockout(tournament);

  // A missing ghostPlayer becomes false, so it equals a switch that is off and does not look like
  // an unsaved change.
  const scoring: ScoringOptions = {
    scoring: config.scoring,
    tiebreakerChain: config.tiebreakerChain,
    championshipPoints: config.championshipPoints,
    ghostPlayer: config.ghostPlayer === true,
  };
  const configuredPlaces = placesOf(config);
  // The third item is a function that save calls with the current setting to get the value to
  // store. A field left alone follows another desk's change, while an edited one keeps its draft.
  const [swissRounds, setSwissRounds, swissRoundsToSave] = useDraftFromProp(config.swissRounds);
  const [topCut, setTopCut, topCutToSave] = useDraftFromProp(config.topCut);
  const [elimination, setElimination, eliminationToSave] = useDraftFromProp(config.elimination);
  const [places, setPlaces] = useDraftFromProp(configuredPlaces);
  const [options, setOptions, optionsToSave] = useDraftFromProp(scoring, mergeDraftFields);
  // Compared with `stored` by position, so both arrays must keep the same order and length. These
  // are the raw drafts, not the adjusted values on screen, which is why save has to set them
  // afterwards.
  const typed = [swissRounds, topCut, elimination, places, options];
  const stored = [config.swissRounds, config.topCut, config.elimination, configuredPlaces, scoring];
  useUnsavedNotice(!jsonEqual(typed, stored), onUnsaved);
  const [saved, setSaved] = useState(false);
  const [isSaving, setSaving] = useState(false);
  /** What the organizer knows of, by the last save or by what it told them. */
  const [known, setKnown] = useState(config);
  const [hasNews, setHasNews] = useState(false);

  // What is drawn decides: another laptop may have saved other settings while it was offline.
  const cutSize = knockoutStarted ? topCutSize(tournament) : topCut;
  // An event in its knockout reports the mode it was drawn with; before that the draft counts, and
  // it may still be 'auto'.
  const mode = knockoutStarted ? knockoutMode(tournament) : elimination;
  // The upper end includes the configured number so that it is always among the choices: 5
  // configured and none played gives 3 to 10, 12 configured and 4 played gives 4 to 12.
  const roundChoices = knockoutStarted
    ? [played]
    : numbersBetween(Math.max(3, played), Math.max(10, config.swissRounds, played));
  // A bracket-only event hides the choice for double elimination. After a first phase the cut
  // decides: a top 4 or larger shows it, also with double elimination, where a warning appears for
  // more than 4 places.
  const choosesPlaces = isBracketOnly ? mode !== 'double' : cutSize >= 4;
  // Before a bracket-only event starts, its steps are not limited by a cut. In the other cases a
  // step larger than the cut is left out, so a top 8 offers nothing above 8.
  const placeChoices =
    isBracketOnly && !knockoutStarted ? PLACEMENT_STEPS : PLACEMENT_STEPS.filter((step) => step <= cutSize);
  // With no step left there is nothing to select; the field is hidden and save keeps the
  // configured placements.
  const showsPlaces = choosesPlaces && placeChoices.length > 0;
  // The setting may be from a larger cut.
  const playedPlaces = placeChoices.findLast((step) => step <= places) ?? places;

  /** The setup is saved whole: what another laptop saved a moment ago must come into the form first. */
  async function save() {
    // Makes the form inert while the newest event is read. This function works with the drafts of
    // the render in which it was clicked, so a change made during the wait would be missing from
    // `next`.
    setSaving(true);
    const event = await newestEvent();
    setSaving(false);
    // Starts from the config so that settings without a field here are carried along. With a
    // knockout standing, rounds, cut and format are left as configured, even where the form shows
    // the drawn values.
    const next: EventConfig = {
      ...config,
      ...optionsToSave(scoring),
      ...(!knockoutStarted && {
        swissRounds: swissRoundsToSave(config.swissRounds),
        topCut: topCutToSave(config.topCut),
        elimination: eliminationToSave(config.elimination),
      }),
      placements: showsPlaces ? playedPlaces : config.placements,
    };
    // True for a setting changed on both sides. With 4 known, 6 now in the config and 5 chosen
    // here, 5 differs from 6 and 6 from 4. If the config still had the known 4, choosing 5 would
    // be an ordinary edit.
    const isReplaced = (key: keyof EventConfig) =>
      !jsonEqual(next[key], config[key]) && !jsonEqual(config[key], known[key]);
    // Three things stop a save: the newest config is not the one on screen, a knockout has
    // appeared or gone since, or a value chosen here would replace one from elsewhere that the
    // organizer was not told about. The last can happen although the newest config is already on
    // screen.
    const isNews =
      !jsonEqual(event.config, config) ||
      hasKnockout(event) !== knockoutStarted ||
      (Object.keys(next) as (keyof EventConfig)[]).some(isReplaced);
    setHasNews(isNews);
    // Must happen before the return: it records that the organizer has now been told, so the next
    // click no longer finds the same conflict and can save over it.
    setKnown(event.config);
    if (isNews) return;
    // Any other cut counts, a smaller one too, but rounds count only when there are more of them.
    // Changed scoring alone does not lead to the question.
    const playsOn = next.topCut !== config.topCut || next.swissRounds > config.swissRounds;
    // Answering no leaves the drafts in the form, and nothing is handed over.
    if (pointsAreRecorded && playsOn && !window.confirm(`${SEASON_POINTS_WINDOW_NOTE}\n\nSave the change?`)) return;
    onSaveConfig(next);
    // Otherwise this form's own save, coming back in the config, would look like another laptop's
    // change at the next edit of the same setting.
    setKnown(next);
    // A smaller cut plays out fewer places than were chosen, and a started knockout keeps its own settings.
    setSwissRounds(next.swissRounds);
    setTopCut(next.topCut);
    setElimination(next.elimination);
    // Goes through placesOf, as configuredPlaces does, so that the draft and the stored value
    // agree once the config comes back. After a cut from 16 to 8 this lowers a draft of 16 places
    // to 8.
    setPlaces(placesOf(next));
    setSaved(true);
  }

  // A round robin may have the cut of the Swiss that it was before.
  const topCutSelect = (label: string, sizes: number[], text: (size: number) => string) => (
    <SelectField
      label={label}
      options={selectable(knockoutStarted ? [cutSize] : [...new Set([...sizes, cutSize])], text)}
      value={cutSize}
      disabled={knockoutStarted}
      onChange={(event) => setTopCut(Number(event.target.value))}
    />
  );

  // The selects show cutSize, mode and playedPlaces in place of the raw drafts, so a locked or
  // reduced value appears without the draft being overwritten while someone is still choosing.
  return (
    <Card title="Tournament setup">
      <div className="bx-stack" inert={isSaving}>
        {isBracketOnly && (
          <p className="bx-hint">
            <strong>{mode === 'double' ? 'Double' : 'Single'} elimination only</strong> — no Swiss rounds; every player
            is in the bracket. To change the format before the start, use <strong>Format · Change</strong> on the
            Players tab.
          </p>
        )}
        {isRoundRobin && (
          <p className="bx-hint">
            <strong>Round robin</strong> — {plannedGroupRounds(tournament)} rounds from the draw
            {ko
              ? `, then a single-elimination top ${topCutSize(tournament)}`
              : ', and the standings decide (no knockout)'}
            . The brackets and the second phase are chosen before round 1 (Round robin tab → Start round robin).
          </p>
        )}
        {isSwiss && (
          <div className="desk-fields">
            <SelectField
              label="Swiss rounds"
              options={selectable(roundChoices, (count) => `${count} rounds`)}
              value={knockoutStarted ? played : swissRounds}
              disabled={knockoutStarted}
              onChange={(event) => setSwissRounds(Number(event.target.value))}
            />
            {topCutSelect('Top cut', [0, 4, 8, 16, 32, 64], (top) => (top ? `Top ${top}` : 'No cut'))}
          </div>
        )}
        {isRoundRobin &&
          ko &&
          topCutSelect('Knockout — top', [4, 8, 16, 32], (top) => `Top ${top} · single elimination`)}
        {pointsAreRecorded && (
          <p data-testid="swiss-recorded-note" style={warningTextStyle}>
            ⚠ {SEASON_POINTS_WINDOW_NOTE}
          </p>
        )}
        {isSwiss && cutSize > 0 && (
          <SelectField
            label="Knockout format"
            options={[
              { value: 'auto', label: `Auto (double if top ${topCut} ≥ 8)` },
              { value: 'single', label: 'Single elimination' },
              { value: 'double', label: 'Double elimination (losers bracket)' },
            ]}
            value={mode}
            disabled={knockoutStarted}
            onChange={(event) => setElimination(event.target.value as EventConfig['elimination'])}
          />
        )}
        {showsPlaces && (
          <div>
            <SelectField
              label={PRIZE_PLACES_LABEL}
              options={prizeOptions(placeChoices)}
              value={playedPlaces}
              onChange={(event) => setPlaces(Number(event.target.value))}
            />
            {playedPlaces > 4 && isBracketOnly && (
              <p className="bx-hint">
                5th place and below are played out only when the bracket has exactly 8, 16, 32 or 64 players; otherwise
                matches decide 1st–4th and the rest rank by the round they went out in.
              </p>
            )}
            {playedPlaces > 4 && !isBracketOnly && mode !== 'single' && (
              <p style={warningTextStyle}>
                ⚠ Classification playoffs run in single-elimination — set the format to Single to play out 5th place and
                below.
              </p>
            )}
          </div>
        )}
        {knockoutStarted && (
          <div>
            <Badge style={{ height: 'auto', padding: '4px 9px', lineHeight: 1.4, whiteSpace: 'normal' }}>
              {isBracketOnly
                ? 'The format is locked once the bracket has started.'
                : 'Cut & format are locked once the knockout has started.'}
            </Badge>
          </div>
        )}
        {hasResults && (
          <p style={warningTextStyle}>
            Results are already in — changing scoring (e.g. first-to) re-derives standings from the match graph. Adjust
            deliberately.
          </p>
        )}
        <ScoringOptionsEditor bracket={isBracketOnly} value={options} onChange={setOptions} />
        {hasNews && (
          <p role="alert" style={warningTextStyle}>
            ⚠ Another laptop changed the setup meanwhile. What you changed here still stands in the form: check it, then
            save again.
          </p>
        )}
        <div className="bx-card__actions" style={{ alignItems: 'center', justifyContent: 'flex-start' }}>
          <Button disabled={isSaving || !canSaveScoring(options)} onClick={() => void save()}>
            {isSaving ? 'Saving…' : 'Save setup'}
          </Button>
          {saved && (
            <Badge tone="win" dot>
              Saved
            </Badge>
          )}
        </div>
      </div>
    </Card>
  );
}

/**
 * No placements means 3, and anything lower is raised to 3. The stored value and the draft after a
 * save both pass through here, so a missing setting does not differ from a 3.
 */
const placesOf = ({ placements = 3 }: EventConfig) => Math.max(3, placements);

/**
 * Both ends are included: 3 and 10 give eight numbers. The caller keeps the first at or below the
 * last, since its upper end also takes the played rounds into account.
 */
const numbersBetween = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);
