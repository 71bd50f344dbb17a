/*
 * Switches between the player's own decks and the wall with two chips. The decks panel stays in
 * the tree inside KeptPart and is told whether it is open, while the wall is mounted on opening
 * and dropped on leaving.
 */
import { useState } from 'react';
import { classNames } from '../../kit/style/classNames';
import { KeptPart } from '../app/KeptPart';
import { BuildWall } from './BuildWall';
import { MyDecksPanel } from './MyDecksPanel';

/**
 * The ids also make up the type of the view, so a new entry needs its own part below.
 */
const VIEWS = [
  { id: 'decks', label: 'My decks' },
  { id: 'wall', label: 'Build wall' },
] as const;

/** A player's gear, and what the others have built. */
export function BuildsTab() {
  const [view, setView] = useState<(typeof VIEWS)[number]['id']>('decks');
  return (
    <>
      <div className="kvt-chips">
        {VIEWS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            aria-current={id === view ? 'page' : undefined}
            className={classNames('kvt-chip', id === view && 'kvt-chip--here')}
            onClick={() => setView(id)}
          >
            {label}
          </button>
        ))}
      </div>
      <KeptPart isOpen={view === 'decks'}>
        <MyDecksPanel />
      </KeptPart>
      {view === 'wall' && <BuildWall />}
    </>
  );
}
