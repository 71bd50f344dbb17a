import { Button } from '../../kit/controls/Button';

/** For a player whose team is signed up while their own deck is missing. */
export function PickDeckPrompt({ title, onPick }: { title: string; onPick: () => void }) {
  return (
    <div className="kvt-slot" style={{ borderColor: 'var(--accent-line)', background: 'var(--draw-soft)' }}>
      <h4 style={{ margin: 0, fontSize: 'var(--text-md)' }}>⚠ Pick your deck for {title}</h4>
      <p className="kvt-slot__note">
        Your team is pre-registered. Pick the deck you'll play — if you don't, your Deck 1 is used when the desk checks
        your team in.
      </p>
      <Button onClick={onPick}>🧩 Pick my deck</Button>
    </div>
  );
}
