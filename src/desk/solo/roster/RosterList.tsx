/*
 * Draws the roster row by row and lets the desk rename, drop, bring back or re-deck an entry.
 * RosterList works out standings and deck counts anew on each render and holds the id of the open
 * row; RosterRow decides from the lock flags of the roster what can still be changed;
 * RowDeckEditor keeps a draft of the decks until it is saved. Dropping and bringing back share one
 * path, which puts its question from the newest event and compares the event with the row once
 * more before it writes.
 */
import { useState } from 'react';
import type { CatalogPart } from '../../../backend/players/partCatalog';
import type { EntryDeck, EventState, PlayerEntry } from '../../../engine/model/event';
import { findEntry } from '../../../engine/model/findInEvent';
import { nameSuffix } from '../../../engine/roster/entryIdentity';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { baseName, decksOf, readRoster, siblingsOf, type Roster } from '../../../engine/roster/readRoster';
import { roundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import type { Standing } from '../../../engine/standings/standingsTable';
import { openRoundRobinMatches, walkoverLosses } from '../../../engine/team/openRoundRobinMatches';
import { checkEntryDecks, newDeck, savedEntryDecks } from '../../../gear/checkEntryDecks';
import { ComboThumbs } from '../../../gear/ComboThumbs';
import type { PartsIndex } from '../../../gear/partsIndex';
import { SavedBuildsPicker } from '../../../gear/SavedBuildsPicker';
import { Button } from '../../../kit/controls/Button';
import { promptText } from '../../../kit/dialogs/promptText';
import { Badge } from '../../../kit/layout/Badge';
import { SeedChip } from '../../../kit/matches/SeedChip';
import { TeamChip } from '../../../kit/people/TeamChip';
import { buttonRowStyle } from '../../../kit/style/styleTokens';
import { CHANGED_TEXT } from '../../store/actions/guardAction';
import type { TournamentSession } from '../../store/deskStore';
import type { MatchJudge } from '../../store/judges/judgeRegistries';
import { Refusal } from '../../views/Refusal';
import { askAbout, useSyncedAction } from '../../views/useSyncedAction';
import { useInViewWhenOpen } from '../../views/useInViewWhenOpen';
import { EntryDecksEditor } from './EntryDecksEditor';
import { usePendingNumbers } from './finalNumbers';
import { findReturnClashes } from './registerEntries';
import { cleanName } from './typedNames';

const PENDING_NUMBER =
  'Confirming this number is final (cloud sync with the other registration desk) — write it on the deck case once it appears. If wifi is down, numbers resume when it returns; write the NAME on the case meanwhile.';
const NEEDS_DECK = 'This entry needs a deck — add one before saving.';

type RosterListProps = { session: TournamentSession; catalog: readonly CatalogPart[]; index: PartsIndex };

/** Everybody on the roster, with what can still be changed about them. */
export function RosterList({ session, catalog, index }: RosterListProps) {
  const roster = readRoster(session.tournament);
  const pending = usePendingNumbers(session);
  // One id serves the whole list, so opening a row closes the one before. The editor of that row
  // unmounts, and its unsaved draft is gone.
  const [openId, setOpenId] = useState<string | null>(null);
  if (roster.entries.length === 0) {
    return (
      <p style={{ margin: 0, color: 'var(--text-2)' }}>No players yet. Add competitors above to build the roster.</p>
    );
  }

  // Stays empty for an event that is a bracket alone; its rows then show no wins, losses or
  // points.
  const standings = new Map(
    roster.bracketOnly ? [] : session.ranked.map(({ playerId, standing }) => [playerId, standing]),
  );
  // Counts the entries per player that the roster doesn't exclude: "Ben (1)" and "Ben (2)" of one
  // account give 2, and both rows get a deck mark. An excluded entry adds nothing, yet its row
  // still looks up the count of its player.
  const deckCounts = new Map<string, number>();
  for (const entry of roster.entries) {
    const player = playerOf(entry);
    if (!roster.excluded.has(entry.id)) deckCounts.set(player, (deckCounts.get(player) ?? 0) + 1);
  }
  return (
    <ul className="bx-roster__list">
      {roster.entries.map((entry) => (
        <RosterRow
          key={entry.id}
          session={session}
          roster={roster}
          entry={entry}
          standing={standings.get(entry.id)}
          deckCount={deckCounts.get(playerOf(entry)) ?? 0}
          isPending={pending.has(entry.id)}
          catalog={catalog}
          index={index}
          isOpen={openId === entry.id}
          onOpen={(isOpen) => setOpenId(isOpen ? entry.id : null)}
        />
      ))}
    </ul>
  );
}

/** Two accounts are two people, also when they go by the same name. */
const playerOf = ({ displayName, accountHandle }: PlayerEntry) =>
  `${accountHandle ?? ''} ${baseName(displayName) || displayName}`;

type RosterRowProps = RosterListProps & {
  roster: Roster;
  entry: PlayerEntry;
  /**
   * Undefined for a bracket alone and for an entry that isn't ranked; outside a bracket the row
   * then shows zeros.
   */
  standing: Standing | undefined;
  /** How many entries the player has. */
  deckCount: number;
  /**
   * While this holds, the row shows "…" in place of a number, so that nobody writes down one that
   * may still change.
   */
  isPending: boolean;
  isOpen: boolean;
  onOpen: (isOpen: boolean) => void;
};

function RosterRow(props: RosterRowProps) {
  const { session, roster, entry, standing, deckCount, isPending, catalog, index, isOpen, onOpen } = props;
  const { id, displayName, avatarUrl, decks } = entry;
  const { locked, bracketOnly, knockoutStarted, numbers } = roster;
  const leaving = useSyncedAction();
  // The loose comparison covers both null and undefined, while a dropped round of 0 would still
  // count as dropped.
  const isOut = entry.droppedRound != null;
  const siblings = siblingsOf(roster, entry);
  // Before the lock, an entry with siblings is one deck of several, and leaving takes this deck
  // away and not the player. After the lock the wording is about dropping, siblings or not.
  const isOneDeckOfTwo = !locked && siblings.length > 0;
  // An event without round-robin groups gives undefined here, which counts as not drawn.
  const isDrawn = roundRobinGroups(session.tournament)?.some((ids) => ids.includes(id)) ?? false;
  // Nobody joins any more, but whoever left a round robin by mistake still has a place in its draw.
  const mayReturn = isOut && (!locked || (isDrawn && !knockoutStarted));
  // Clashes matter for a return before the lock, when the siblings' decks can still be edited to
  // clear them. After the lock the list stays empty, so repeated parts don't block the button.
  const returnClashes = isOut && !locked ? findReturnClashes(entry, siblings, index) : [];
  const lockTitle = bracketOnly ? 'Locked — the bracket has started' : 'Locked — Swiss has started';

  function rename() {
    // A missing answer, one that cleanName leaves empty, and the unchanged name write nothing.
    promptText('New display name (points + history are kept)', displayName, (answer) => {
      const name = cleanName(answer ?? '');
      if (name && name !== displayName) session.renamePlayer(id, name);
    });
  }

  /** Another laptop may have started, or dropped the same player. */
  function isAsShown(event: EventState): boolean {
    // Compares the given event with what this row was drawn from. A started knockout makes the
    // answer false in any case, and an entry that is no longer found counts as not dropped.
    const now = readRoster(event);
    return now.locked === locked && !now.knockoutStarted && (findEntry(event, id)?.droppedRound != null) === isOut;
  }

  // The shared path of dropping and coming back. The question is built from the event it is
  // handed, not from the rendered one, so its numbers are up to date. If that event no longer fits
  // the row, there is no question to put, and the last callback answers with the refusal.
  const changePlace = (questionFor: (event: EventState) => string | null, write: () => void) =>
    leaving.run(() =>
      askAbout(
        session.newestEvent,
        (event) => (isAsShown(event) ? questionFor(event) : null),
        (event) => {
          // Checked a second time because another laptop may have changed the event while the
          // question stood open. Writing without this could drop somebody on the strength of an
          // outdated question. A returned text is the refusal; null means that it was done.
          if (!isAsShown(event)) return CHANGED_TEXT;
          write();
          return null;
        },
      ),
    );
  const drop = () =>
    changePlace(
      (event) => {
        // Before the lock nothing is counted, so the question can't speak of walkovers.
        const open = locked ? openRoundRobinMatches(event, id) : 0;
        // The judges are read when the question is put, so a match that was opened on a phone
        // after the last render is named too.
        const judged = judgedMatchesText(event, id, session.judges.getMatchJudges());
        return dropQuestion(displayName, { locked, open, isOneDeckOfTwo }) + judged;
      },
      () => session.dropPlayer(id),
    );
  // Asks when walkover losses would turn into matches to play again. Without any, the question is
  // null and the player returns at once.
  const comeBack = () =>
    changePlace(
      (event) =>
        walkoverLosses(event, id) > 0
          ? `Re-add ${displayName}?\n\nTheir walkovers (W/O) become matches to play again.`
          : null,
      () => session.undropPlayer(id),
    );

  return (
    <li className={`bx-roster__row${isOut ? ' bx-roster__row--out' : ''}`}>
      {isPending ? (
        <SeedChip seed="…" size="lg" className="bx-roster__pending" title={PENDING_NUMBER} />
      ) : (
        <SeedChip seed={numbers.get(id) ?? '?'} size="lg" />
      )}
      <div className="bx-roster__who">
        <TeamChip
          name={displayName}
          src={avatarUrl}
          size="sm"
          sub={
            bracketOnly ? undefined : `${standing?.wins ?? 0}–${standing?.losses ?? 0} · ${standing?.score ?? 0} pts`
          }
        />
      </div>
      {!isOpen && (decks?.[0]?.combos.length ?? 0) > 0 && (
        <div className="bx-roster__beys">
          {decks![0]!.combos.map((combo, bey) => (
            <ComboThumbs key={bey} idx={index} combo={combo} size={22} />
          ))}
        </div>
      )}
      <div className="bx-roster__marks">
        {deckCount > 1 && (
          <Badge title="This player entered more than one deck — each deck plays as its own competitor.">
            Deck {nameSuffix(displayName) ?? 1}/{deckCount}
          </Badge>
        )}
        {isOut && <Badge tone="loss">Dropped</Badge>}
        <Button
          type="button"
          variant="ghost"
          size="sm"
          disabled={locked}
          title={locked ? lockTitle : 'View / correct the deck this entry plays'}
          aria-label={`Decks of ${displayName}`}
          aria-expanded={isOpen && !locked}
          onClick={() => onOpen(!isOpen)}
        >
          Decks
        </Button>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          disabled={locked}
          title={locked ? lockTitle : undefined}
          aria-label={`Rename ${displayName}`}
          onClick={rename}
        >
          Rename
        </Button>
        {/* With one key for both, the focus stays where the one takes the place of the other. */}
        {mayReturn && (
          <Button
            key="leave or return"
            type="button"
            variant="outline"
            size="sm"
            disabled={returnClashes.length > 0 || leaving.isBusy}
            title={
              returnClashes.length > 0
                ? `Blocked: ${returnClashes.map(({ label }) => label).join(', ')} already on the roster in their active entry — no repeating parts across one player's decks. Edit a deck first.`
                : 'Re-add this player to the roster'
            }
            aria-label={`Re-add ${displayName}`}
            onClick={comeBack}
          >
            Re-add
          </Button>
        )}
        {!isOut && !knockoutStarted && (
          <Button
            key="leave or return"
            type="button"
            variant="ghost"
            size="sm"
            title={isOneDeckOfTwo ? 'Take this deck (entry) off the roster — their other deck stays' : undefined}
            aria-label={`${isOneDeckOfTwo ? 'Remove this deck' : 'Drop'}: ${displayName}`}
            disabled={leaving.isBusy}
            onClick={drop}
          >
            {isOneDeckOfTwo ? 'Remove this deck' : 'Drop'}
          </Button>
        )}
      </div>
      <Refusal text={leaving.refusal} />
      {isOpen && locked && <Refusal text="The event has started: these decks stay as they were saved." />}
      {isOpen && !locked && (
        <RowDeckEditor
          entry={entry}
          entered={decksOf(siblings)}
          catalog={catalog}
          index={index}
          isAdmin={session.isAdmin}
          onSave={(saved) => {
            // Closing the row unmounts the editor; the next time it opens, its draft starts from
            // the decks of the entry again.
            session.setPlayerDecks(id, saved);
            onOpen(false);
          }}
          onCancel={() => onOpen(false)}
        />
      )}
    </li>
  );
}

/**
 * What the wording of the question depends on; open is the number of round-robin matches that
 * would become walkovers.
 */
type Leaving = { locked: boolean; open: number; isOneDeckOfTwo: boolean };

/**
 * The cases run from the most specific to the plainest. With 2 open matches the text speaks of
 * walkover wins for the opponents; with 0 in a locked event it says that played matches still
 * count; before the lock it asks about removing the player, or one deck if there are others.
 */
function dropQuestion(name: string, { locked, open, isOneDeckOfTwo }: Leaving): string {
  if (open > 0) {
    const matches =
      open === 1
        ? 'match not played yet becomes a walkover (W/O) win for the opponent'
        : 'matches not played yet become walkover (W/O) wins for the opponents';
    return `Drop ${name}?\n\nTheir played matches still count. Their ${open} round-robin ${matches}: +1 match win each, no game difference.`;
  }
  if (locked) return `Drop ${name}? Their played matches still count toward opponents.`;
  if (!isOneDeckOfTwo) return `Remove ${name} from the roster?`;
  return `Remove the deck “${name}” from the roster?\n\nThis entry won't be paired. Their other deck stays on the roster.`;
}

/** What is scored on a phone right now goes with the player. */
function judgedMatchesText(event: EventState, id: string, judges: ReadonlyMap<string, MatchJudge>): string {
  const texts = createPairTexts(event);
  // Goes through the matches of all rounds, not just the latest, and keeps the unfinished ones in
  // which this entry plays on either side.
  const open = event.rounds
    .flatMap((round) => round.matches)
    .filter(({ playerAId, playerBId, status }) => status !== 'final' && (playerAId === id || playerBId === id));
  const lines = open.flatMap((match) => {
    // The judge registry of this desk comes first, then the claim stored with the match. A match
    // with neither name gives no line.
    const judge = judges.get(match.id)?.name ?? match.claimedBy?.name;
    return judge ? [`⚠ ${judge} has ${texts.pair(match)} open on a phone: ask there first.`] : [];
  });
  // Each line brings its own blank line in front, so the result can be appended straight to the
  // question. With nobody judging it is an empty string and the question ends as it was.
  return lines.map((line) => `\n\n${line}`).join('');
}

type RowDeckEditorProps = {
  entry: PlayerEntry;
  /** What the same player's other entries play. */
  entered: EntryDeck[];
  catalog: readonly CatalogPart[];
  index: PartsIndex;
  isAdmin: boolean;
  onSave: (decks: EntryDeck[]) => void;
  onCancel: () => void;
};

/**
 * Works on a draft: the parts are checked on each render against the player's other entries, and
 * the roster hears of them on Save. Picking a saved build replaces the whole draft, as one entry
 * holds one deck here.
 */
function RowDeckEditor({ entry, entered, catalog, index, isAdmin, onSave, onCancel }: RowDeckEditorProps) {
  // Read once, when the editor opens, so an update from another laptop doesn't overwrite what is
  // being edited. An entry without decks starts with one new deck to fill in.
  const [decks, setDecks] = useState(() => (entry.decks?.length ? entry.decks : [newDeck()]));
  const check = checkEntryDecks(decks, entered, index);
  const box = useInViewWhenOpen(true);
  // An empty draft is handled apart, since the last deck can be removed in the grid and the player
  // would be saved without one. The button is enabled when this is undefined; the line above it
  // shows check.text, which is a separate value.
  const blockReason = decks.length === 0 ? NEEDS_DECK : check.blockReason;
  return (
    <div ref={box} className="bx-roster__editor">
      {entry.accountHandle && (
        <SavedBuildsPicker
          handle={entry.accountHandle}
          current={[...decks, ...entered]}
          onPick={(deck) => setDecks([deck])}
        />
      )}
      <EntryDecksEditor
        decks={decks}
        onChange={setDecks}
        entered={entered}
        places={1}
        check={check}
        problem={decks.length === 0 ? NEEDS_DECK : check.text}
        catalog={catalog}
        isAdmin={isAdmin}
      />
      <div style={buttonRowStyle}>
        <Button
          type="button"
          size="sm"
          disabled={blockReason !== undefined}
          title={blockReason}
          onClick={() => onSave(savedEntryDecks(decks, index))}
        >
          Save decks
        </Button>
        <Button type="button" variant="ghost" size="sm" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
