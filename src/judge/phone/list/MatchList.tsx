/*
 * Shows the judge the open matches and leads from a tap on one to the start of judging. A tap only
 * stores the match's id; a dialog then asks, and its confirm button hands the id on to the judging
 * object. The search text and the asked id are the only state kept here, the rest comes in through
 * the props. The greeting shows one thing at a time: news first, then word of an undo, then the
 * tournament's name or the wait for the organizer.
 */
import { useState, type ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { mutedTextStyle, textButtonStyle } from '../../../kit/style/styleTokens';
import { isolateName } from '../../../shared/isolateName';
import { shownJudgeCode } from '../../channel/judgeCode';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { isPairLost, type Judging, type JudgingState } from '../judging';
import { findMatches } from './findMatches';
import { MatchLabel } from './MatchLabel';

type MatchListProps = {
  judging: Judging;
  state: JudgingState;
  /** How the last results fare: it takes the place of the greeting. */
  news: ReactNode;
  onLeave: () => void;
  /** Below the matches. */
  children?: ReactNode;
};

export function MatchList({ judging, state, news, onLeave, children }: MatchListProps) {
  const { list } = state;
  const { undoChip } = state.delivery;
  const [search, setSearch] = useState('');
  const [askedId, setAsked] = useState<string | null>(null);
  // Without a list yet this is empty, so the counts below are 0. What must tell "no list" from "no
  // matches" checks the list itself.
  const all = list?.matches ?? [];
  const open = all.filter(({ done }) => !done);
  // Counted over the whole list, so a search doesn't change it: 12 matches with 9 of them open
  // give 3.
  const finished = all.length - open.length;
  // Looked up anew in each render and among open matches only: the dialog closes by itself when a
  // newer list has the match as done or no longer holds it. Clearing the id during the render
  // makes React render again at once, and that ends there because the id is then null.
  const asked = open.find(({ id }) => id === askedId);
  // A pair that comes back to the list is asked about anew.
  if (askedId && !asked) setAsked(null);
  // An undo on its way goes before one that came too late, should both be set. A late undo also
  // keeps back the notice about a lost pair further down, even while news takes this place.
  const undo = (state.isUndoing || state.isUndoLate) && (
    <output className="kvt-tell kvt-tell--amber">
      {state.isUndoing
        ? "Your Undo is on its way to the organizer's laptop."
        : 'Your Undo came too late: the result stands. If it is wrong, tell the desk.'}
    </output>
  );
  // Null when nobody holds the match or when this judge does, so a judge's own claim brings no
  // warning. The ids decide, not the names, since two judges may share a name. A holder without a
  // name still counts.
  const holderOf = ({ judgedBy, judgedById }: JudgeMatch) =>
    judgedById && judgedById !== judging.judge.id ? judgedBy || 'Another judge' : null;

  // The hint about the code needs a working connection with neither a list nor a desk; while the
  // phone is still connecting, the code isn't the likely trouble. Once a list is here with nothing
  // open, the card tells the end of the event from a pause between rounds.
  return (
    <div className="bx-stack">
      <div className="kvt-judge__greeting">
        {news || undo || (
          <span>
            {list ? (
              <>
                <b>{list.tournamentName}</b>
                {open.length > 0 && " — pick the match you're judging."}
              </>
            ) : (
              'Waiting for the organizer…'
            )}
            {state.others.length > 0 && (
              <small className="kvt-pair__note">
                Results of event {state.others.map(shownJudgeCode).join(', ')} are on their way.
              </small>
            )}
          </span>
        )}
      </div>
      {!list && !state.hasDesk && state.status === 'connected' && (
        <p style={mutedTextStyle}>
          Still waiting? Check that the organizer’s screen shows the code{' '}
          <b style={{ whiteSpace: 'nowrap' }}>{shownJudgeCode(judging.code)}</b>.
        </p>
      )}
      {isPairLost(state) && !state.isUndoLate && (
        <output className="kvt-tell kvt-tell--amber">
          This pair isn’t open any more — decided elsewhere or taken back by the organizer. Check with the desk.
        </output>
      )}
      {list && open.length === 0 && (
        <Card>
          {list.over
            ? 'The event is over. Thank you for judging!'
            : 'No open matches right now — the organizer pairs the next round on their laptop.'}
        </Card>
      )}
      {open.length > 0 && (
        <Found open={open} search={search} onSearch={setSearch} holderOf={holderOf} onPick={setAsked} />
      )}
      {finished > 0 && (
        <p style={mutedTextStyle}>
          {finished} match{finished === 1 ? '' : 'es'} already finished.
        </p>
      )}
      {children}
      <button type="button" style={{ ...textButtonStyle, alignSelf: 'center', minHeight: 44 }} onClick={onLeave}>
        Leave · judge another event
      </button>
      {undoChip && <UndoChip judging={judging} chip={undoChip} />}
      {asked && (
        <ModalDialog title="Judge this pair?" onClose={() => setAsked(null)} width={460}>
          <div className="bx-stack">
            <div style={{ fontSize: 'var(--text-lg)' }}>
              <MatchLabel match={asked} size={44} />
            </div>
            {holderOf(asked) && (
              <p className="kvt-tell kvt-tell--amber">
                {holderOf(asked)} is already scoring this match — confirm only if they're handing it over.
              </p>
            )}
            <Button
              type="button"
              size="lg"
              block
              className="kvt-main"
              onClick={() => {
                setAsked(null);
                // The match found in this render is still at hand, so clearing the id first
                // doesn't lose it.
                judging.startMatch(asked.id);
              }}
            >
              ✓ Confirm — start judging
            </Button>
            <Button type="button" variant="ghost" size="lg" block onClick={() => setAsked(null)}>
              Not yet
            </Button>
          </div>
        </ModalDialog>
      )}
    </div>
  );
}

type FoundProps = {
  open: JudgeMatch[];
  /**
   * Kept by the parent, so the text outlives this part, which goes away while no match is open.
   */
  search: string;
  onSearch: (text: string) => void;
  holderOf: (match: JudgeMatch) => string | null;
  onPick: (matchId: string) => void;
};

function Found({ open, search, onSearch, holderOf, onPick }: FoundProps) {
  // A single team match among the open ones switches the wording of the whole search to teams.
  const isTeams = open.some(({ tb }) => tb);
  // When nothing is found, a null number means that the message quotes the typed text as a name.
  // Otherwise it names the number: 18 reads "at desk #18", or "for team T18" in a team event.
  const { matches, no } = findMatches(open, search);
  return (
    <>
      <TextField
        type="search"
        aria-label="Find a match"
        placeholder={isTeams ? 'Find a team — T3 or Hornets…' : 'Find by desk # or name — 18, #18, Ansel…'}
        value={search}
        onChange={(event) => onSearch(event.target.value)}
      />
      {matches.length === 0 && (
        <p>
          {no === null ? (
            `No match with a ${isTeams ? 'team' : 'player'} named “${search.trim()}”.`
          ) : (
            <>
              No open match {isTeams ? 'for team' : 'at desk'}{' '}
              <b>
                {isTeams ? 'T' : '#'}
                {no}
              </b>
              .
            </>
          )}
        </p>
      )}
      <ul className="kvt-pairs">
        {matches.map((match) => (
          <li key={match.id}>
            <button type="button" className="kvt-pair" onClick={() => onPick(match.id)}>
              <MatchLabel match={match} size={32} holder={holderOf(match)} />
              <Badge tone="accent">Score →</Badge>
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}

/**
 * The whole chip goes back with the tap, so the undo is for the very result that the judge reads
 * here.
 */
function UndoChip({ judging, chip }: { judging: Judging; chip: NonNullable<JudgingState['delivery']['undoChip']> }) {
  return (
    <div className="kvt-tell kvt-judge__chip bx-row bx-row--apart" style={{ flexWrap: 'nowrap' }}>
      <span>
        Confirmed{' '}
        <b>
          {isolateName(chip.aName)} {chip.a}–{chip.b} {isolateName(chip.bName)}
        </b>
      </span>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        style={{ flex: 'none' }}
        onClick={() => judging.undoResult(chip)}
      >
        Undo
      </Button>
    </div>
  );
}
