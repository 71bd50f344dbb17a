/*
 * Shows a card that takes the name of a new tournament and lists the local events it is given,
 * each with a button to open it. The typed name is the one piece of state here; a click hands it
 * to the caller together with a fresh default configuration.
 */
import { useState } from 'react';
import type { EventConfig } from '../../engine/model/event';
import type { FormatPlanInput } from '../../engine/presets/planEventFormat';
import { defaultTournamentConfig } from '../../engine/presets/soloDefaults';
import { Button } from '../../kit/Button';
import { Card } from '../../kit/Card';
import { TextField } from '../../kit/TextField';
import type { LocalEventRef } from '../store/eventRecord';

type NewTournamentScreenProps = {
  onCreate: (name: string, config: EventConfig) => void;
  onCreatePhases: (name: string, input: FormatPlanInput) => void;
  cloudEnabled: boolean;
  localEvents: LocalEventRef[];
  onOpenLocal: (id: string) => void;
  onDeleteLocal: (id: string) => void;
};

export function NewTournamentScreen({ onCreate, localEvents, onOpenLocal }: NewTournamentScreenProps) {
  // Held as typed and trimmed on use: " Cup " is created as "Cup", and a name of nothing but
  // blanks leaves the button disabled.
  const [name, setName] = useState('');
  return (
    <Card title="New Tournament">
      <TextField label="Tournament name" value={name} onChange={(event) => setName(event.target.value)} />
      <Button disabled={!name.trim()} onClick={() => onCreate(name.trim(), defaultTournamentConfig())}>
        Create tournament
      </Button>
      {localEvents.map(({ id, name: known }) => (
        <p key={id}>
          {known} <Button onClick={() => onOpenLocal(id)}>Open</Button>
        </p>
      ))}
    </Card>
  );
}
