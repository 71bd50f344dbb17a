/*
 * Asks how a roster should be copied into a new event and starts the copy. On mount it reads a
 * preview of the source; that preview fills the entry list, the cloud status and the defaults, and
 * is later handed to the copy itself, so what was shown is what the copy works from. One error
 * line serves both a failed read and a failed copy. While a copy runs, the dialog can be neither
 * closed nor started again.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { errorTextStyle, monoDigitsStyle, positiveTextStyle } from '../../../kit/style/styleTokens';
import { errorMessageText } from '../../../shared/errorMessage';
import type { RosterCopyEntry, RosterCopyOptions, RosterCopyPreview } from '../../store/rosterCopy';
import { CheckboxRow } from './CheckboxRow';

type CopyRosterDialogProps = {
  source: { id: string; name: string };
  cloudEnabled: boolean;
  /**
   * The effect below depends on this function, so it needs a stable identity: a new one on each
   * render of the parent would read the roster again each time.
   */
  loadPreview: (sourceId: string) => Promise<RosterCopyPreview>;
  /**
   * Resolves to the new event's id, which goes straight on to onCopied.
   */
  copy: (preview: RosterCopyPreview, options: RosterCopyOptions) => Promise<string>;
  onClose: () => void;
  onCopied: (newId: string) => void;
};

const countEntries = (count: number) => `${count} ${count === 1 ? 'entry' : 'entries'}`;

/** Starts an event over: the same players with the same desk numbers in a fresh event. */
export function CopyRosterDialog(props: CopyRosterDialogProps) {
  const { source, cloudEnabled, loadPreview, copy, onClose, onCopied } = props;
  const [preview, setPreview] = useState<RosterCopyPreview | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [name, setName] = useState(`${source.name} (restart)`);
  const [keepDrops, setKeepDrops] = useState(true);
  // Null means the box has not been touched, so the default can still follow the preview when it
  // arrives: checked for a linked event that is running, unchecked for one that is over. Once the
  // user sets it, their choice wins. Without a linked event the result is false whatever is stored
  // here.
  const [repointChoice, setRepoint] = useState<boolean | null>(null);
  // Starts as true even where there is no cloud; both the checkbox and the options combine it with
  // cloudEnabled, so it takes effect only there.
  const [publish, setPublish] = useState(true);
  const [abandon, setAbandon] = useState(false);
  const [copying, setCopying] = useState(false);

  useEffect(() => {
    // Set by the cleanup, so that an answer arriving after the dialog has closed, or after the
    // source has changed, is dropped instead of replacing newer state.
    let left = false;
    loadPreview(source.id)
      .then((read) => left || setPreview(read))
      .catch((reason: unknown) => left || setError(errorMessageText(reason) ?? 'Could not read the roster.'));
    return () => {
      left = true;
    };
  }, [loadPreview, source.id]);

  // Stays empty until the preview is there, and after a failed read as well, which is what keeps
  // the copy button disabled in both cases.
  const entries = preview?.entries ?? [];
  const dropped = entries.filter((entry) => entry.dropped).length;
  const isLinked = Boolean(preview?.linkedEventId);
  // An event that is over keeps its post: players find there where they won.
  const repoint = isLinked && (repointChoice ?? !preview?.isOver);

  async function start() {
    if (!preview || copying) return;
    setCopying(true);
    setError(null);
    try {
      // The options carry the effective values, not the raw state: repointing needs a linked event
      // and publishing needs the cloud, whatever the boxes last held.
      const options: RosterCopyOptions = {
        name,
        keepDrops,
        repointBoard: repoint,
        publishFeed: publish && cloudEnabled,
        abandonSource: abandon,
      };
      // After a success the copying flag stays set, so the buttons remain locked while the owner
      // moves on to the new event. Only the catch branch releases them for another try.
      onCopied(await copy(preview, options));
    } catch (reason) {
      setError(errorMessageText(reason) ?? 'Copy failed — nothing was created.');
      setCopying(false);
    }
  }

  // A failed cloud read does not block the copy, but the button then says what it would take:
  // "Copy anyway (12 from this device)" instead of "Copy 12 entries →". Dropped players count too:
  // ten entries with two dropped read "Keep the drops (2)" and "Copy 10 entries →".
  function copyLabel(): string {
    if (copying) return 'Copying…';
    if (preview?.cloudState === 'failed') return `Copy anyway (${entries.length} from this device)`;
    return `Copy ${countEntries(entries.length)} →`;
  }

  return (
    <ModalDialog title="Copy roster to a new event" width={560} onClose={() => copying || onClose()}>
      <div className="bx-stack">
        <p className="bx-hint">
          Rebuilds <strong>{source.name}</strong>'s roster into a fresh event — every player keeps their{' '}
          <strong>desk number</strong> (the copy is checked and aborted if any number would move). The old event is
          never deleted.
        </p>
        {!preview && !error && <p className="bx-hint">Reading the roster…</p>}
        {preview && <CloudState preview={preview} />}
        {preview && <EntryList entries={entries} />}
        <TextField label="New event name" value={name} onChange={(event) => setName(event.target.value)} />
        <CheckboxRow
          label={`Keep the drops${dropped > 0 ? ` (${dropped})` : ''}`}
          hint="Copied players who had dropped stay dropped in the new event."
          checked={keepDrops}
          onChange={setKeepDrops}
        />
        <CheckboxRow
          label="Repoint the board link"
          hint={
            isLinked
              ? 'The community-board post (and its RSVPs / live feed) follows the new event.'
              : 'No board event is linked to the source.'
          }
          checked={repoint}
          disabled={!isLinked}
          onChange={setRepoint}
        />
        <CheckboxRow
          label="Publish the new feed"
          hint={
            cloudEnabled
              ? 'The public results page goes live for the new event straight away.'
              : 'Sign in to publish a feed.'
          }
          checked={publish && cloudEnabled}
          disabled={!cloudEnabled}
          onChange={setPublish}
        />
        <CheckboxRow
          label='Rename the old event "(ABANDONED) …"'
          hint="Rename only — nothing is deleted, no stats are touched."
          checked={abandon}
          onChange={setAbandon}
        />
        {error && (
          <p role="alert" style={errorTextStyle}>
            {error}
          </p>
        )}
        <div className="bx-card__actions">
          <Button variant="ghost" disabled={copying} onClick={onClose}>
            Cancel
          </Button>
          <Button disabled={copying || entries.length === 0 || !name.trim()} onClick={() => void start()}>
            {copyLabel()}
          </Button>
        </div>
      </div>
    </ModalDialog>
  );
}

/**
 * Whatever is neither 'ok' nor 'unavailable' ends in the warning, so a state added later would be
 * announced as a failed cloud read until it gets its own branch.
 */
function CloudState({ preview: { cloudState, cloudError, entries } }: { preview: RosterCopyPreview }) {
  const count = countEntries(entries.length);
  if (cloudState === 'ok') return <p style={positiveTextStyle}>✓ Cloud + this device agree — {count}.</p>;
  if (cloudState === 'unavailable') {
    return <p className="bx-hint">Local event — copying this device's copy ({count}).</p>;
  }
  return (
    <p role="alert" style={errorTextStyle}>
      ⚠ Could not read the cloud copy — this would copy only the {count} THIS device knows about. Other desks'
      registrations would be missing. ({cloudError})
    </p>
  );
}

/**
 * Dropped players are faded and badged but stay in the list, whatever the "Keep the drops" box
 * says.
 */
function EntryList({ entries }: { entries: readonly RosterCopyEntry[] }) {
  if (entries.length === 0) return <p className="bx-hint">No entries to copy.</p>;
  return (
    <ul className="bx-scroll-list desk-entries">
      {entries.map((entry) => (
        <li key={entry.playerId} style={{ opacity: entry.dropped ? 0.6 : 1 }}>
          <span style={{ ...monoDigitsStyle, color: 'var(--text-quiet)' }}>#{entry.number}</span>
          <span className="desk-entries__name">
            {entry.displayName}
            {entry.accountHandle && <span style={{ color: 'var(--text-quiet)' }}> @{entry.accountHandle}</span>}
          </span>
          {entry.deckCount > 0 && <span title="Verified deck(s) — copied along">🧩 {entry.deckCount}</span>}
          {entry.dropped && <Badge>Dropped</Badge>}
        </li>
      ))}
    </ul>
  );
}
