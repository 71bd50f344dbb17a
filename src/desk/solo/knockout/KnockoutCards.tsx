import { useState, type ReactNode } from 'react';
import { findEntry } from '../../../engine/model/findInEvent';
import { Badge } from '../../../kit/Badge';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import { errorTextStyle } from '../../../kit/styleTokens';
import type { TournamentSession } from '../../store/deskStore';

const UNDO_QUESTION = 'Undo start? Round 1 is removed and the roster unlocks, so you can fix it and start again.';

/** One thing to know, and at its right what can be done about it. */
function ActionLine({ badge, text, children }: { badge?: ReactNode; text: ReactNode; children?: ReactNode }) {
  return (
    <div
      style={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'space-between',
        gap: 'var(--space-3)',
      }}
    >
      <div style={{ display: 'grid', flex: '1 1 280px', justifyItems: 'start', gap: 'var(--space-2)' }}>
        {badge}
        {text}
      </div>
      <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-2)' }}>{children}</div>
    </div>
  );
}

/** What the hall sees on the live feed: who advanced, or the bracket. */
export function BroadcastCard({ session, goLive }: { session: TournamentSession; goLive: ReactNode }) {
  if (session.broadcast === 'knockout') {
    const badge = (
      <Badge tone="live" solid dot pulse>
        Live is showing · Knockout bracket
      </Badge>
    );
    return (
      <Card>
        <ActionLine badge={badge} text="The audience is watching the bracket.">
          {/* The second half of a double press on "Start knockout rounds" lands here and must not undo the first. */}
          <Button variant="ghost" size="sm" onClick={({ detail }) => detail < 2 && session.setBroadcast('cut')}>
            Back to cut reveal
          </Button>
        </ActionLine>
      </Card>
    );
  }
  if (session.broadcast !== 'cut') return null;
  const badge = (
    <Badge tone="accent" solid>
      Live is showing · Cut reveal
    </Badge>
  );
  return (
    <Card glow>
      <ActionLine
        badge={badge}
        text="The audience still sees who advanced. Set the stadiums and check decks, then go live."
      >
        {goLive}
      </ActionLine>
    </Card>
  );
}

type StraightRoundOneCardProps = {
  isCallSheetOpen: boolean;
  onToggle: () => void;
  /** Null when done, else why not. */
  undoStart: () => string | null;
};

export function StraightRoundOneCard({ isCallSheetOpen, onToggle, undoStart }: StraightRoundOneCardProps) {
  const [refusal, setRefusal] = useState<string | null>(null);
  const badge = (
    <Badge tone="accent" solid>
      Round 1
    </Badge>
  );
  return (
    <Card>
      <ActionLine
        badge={badge}
        text="No Swiss, so there is no cut to reveal: the live feed shows the bracket as soon as it is paired. Call round 1 by desk number from the call sheet."
      >
        <Button variant={isCallSheetOpen ? 'primary' : 'secondary'} size="sm" onClick={onToggle}>
          {isCallSheetOpen ? 'Show the bracket' : 'Call sheet'}
        </Button>
        <Button
          variant="ghost"
          size="sm"
          onClick={() => {
            if (window.confirm(UNDO_QUESTION)) setRefusal(undoStart());
          }}
        >
          Undo start
        </Button>
      </ActionLine>
      {refusal && (
        <p role="alert" style={{ ...errorTextStyle, marginTop: 'var(--space-3)', fontSize: 'var(--text-sm)' }}>
          {refusal}
        </p>
      )}
    </Card>
  );
}

export function ChampionCard({ session, championId }: { session: TournamentSession; championId: string }) {
  const event = session.tournament!;
  const points = event.config.championshipPoints ?? 4;
  const badge = (
    <Badge tone="accent" solid>
      Champion
    </Badge>
  );
  const name = (
    <strong
      style={{
        fontFamily: 'var(--font-display)',
        fontSize: 'var(--text-3xl)',
        lineHeight: 1.1,
        overflowWrap: 'anywhere',
        textTransform: 'uppercase',
      }}
    >
      {findEntry(event, championId)?.displayName ?? '—'}
    </strong>
  );
  return (
    <Card glow accentEdge>
      <ActionLine badge={badge} text={name}>
        {session.championId === championId ? (
          <Badge tone="win">+{points} championship pts awarded</Badge>
        ) : (
          <Button size="lg" onClick={() => session.crownChampion(championId)}>
            Crown &amp; award {points} pts
          </Button>
        )}
      </ActionLine>
    </Card>
  );
}

export function AdvanceCard({ onAdvance }: { onAdvance: () => void }) {
  return (
    <Card accentEdge>
      <ActionLine text="Round complete — advance the bracket.">
        <Button onClick={onAdvance}>Advance</Button>
      </ActionLine>
    </Card>
  );
}
