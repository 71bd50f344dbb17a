/*
 * Shows one match in a full sheet: the result in the title, then the event and the decks of both
 * sides. Everything about the match comes from the item passed in, and only the parts index for
 * drawing the decks is fetched through a hook. Both sides go through the same section component,
 * first the player's and then the opponent's.
 */
import type { MatchHistoryItem } from '../../backend/players/publicProfile';
import type { EntryDeck } from '../../engine/model/event';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { FullSheet } from '../app/FullSheet';
import { DeckBeys } from '../builds/DeckBeys';
import { matchEventLine, opponentOf, resultChip } from './matchTexts';

const NO_DECK = 'No deck on record — it was never declared at sign-up, or the event ran before decks were captured.';

type MatchSheetProps = {
  match: MatchHistoryItem;
  /** How the player is called here. */
  me: string;
  onClose: () => void;
  onOpenPlayer: (handle: string) => void;
};

/** One match of the history: what both players brought. */
export default function MatchSheet({ match, me, onClose, onOpenPlayer }: MatchSheetProps) {
  const opponent = opponentOf(match);
  // Held in a constant so that the check for a handle still counts inside the click handler. An
  // opponent without one gets no button.
  const handle = match.opponent_handle;
  const { label } = resultChip(match);
  // Win and loss double as names of badge tones; whatever else a result may be is shown as
  // neutral.
  const tone = match.result === 'win' || match.result === 'loss' ? match.result : 'neutral';
  // The title holds markup, so the sheet gets a plain text label as well.
  return (
    <FullSheet
      label={`Match vs ${opponent}`}
      title={
        <>
          vs {opponent} <Badge tone={tone}>{label}</Badge>
        </>
      }
      onClose={onClose}
    >
      <div className="bx-stack">
        <p className="bx-hint">{matchEventLine(match)}</p>
        <Brought who={me} decks={match.my_deck} />
        <Brought who={opponent} decks={match.opponent_deck} />
        {handle && (
          <Button variant="secondary" block onClick={() => onOpenPlayer(handle)}>
            View @{handle} →
          </Button>
        )}
      </div>
    </FullSheet>
  );
}

/**
 * Null, undefined and an empty list all lead to the same hint. Decks are keyed by their place, so
 * two of the same name do no harm.
 */
function Brought({ who, decks }: { who: string; decks: readonly EntryDeck[] | null | undefined }) {
  const idx = usePartsIndex();
  return (
    <section className="kvt-section">
      <div className="kvt-section__head">
        <h2>{who} brought</h2>
      </div>
      {decks?.length ? (
        decks.map((deck, index) => (
          <Card key={index} title={`🧩 ${deck.name}`}>
            <DeckBeys combos={deck.combos} idx={idx} size={40} />
          </Card>
        ))
      ) : (
        <p className="bx-hint">{NO_DECK}</p>
      )}
    </section>
  );
}
