/*
 * Renders a confirmation form for taking one team out of an event and carries the withdrawal out.
 * The consequences are worked out from the event on every render and shown as one sentence,
 * `said`. Pressing the button hands `withdrawNow` to `useSyncedAction`; it asks the store for a
 * fresh event, builds the same sentence from that and goes on only when both are equal. When they
 * differ, nobody is withdrawn and the dialog stays open with the refusal.
 */
import { useId, useState } from 'react';
import type { EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { noticeBoxStyle, subheadStyle } from '../../../kit/style/styleTokens';
import { CHANGED_TEXT } from '../../store/actions/guardAction';
import type { TournamentSession } from '../../store/deskStore';
import { EntryLabel } from '../../views/EntryLabel';
import { Refusal } from '../../views/Refusal';
import { goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';
import { annulHint, forfeitLabel, walkoverText, whatHappens, withdrawalFacts } from '../draft/withdrawalFacts';
import { entryName } from '../official/officialRoster';

/**
 * `t` feeds what is shown, while the withdrawal itself checks the event that `store` hands back.
 * `onClose` runs on cancel and after a withdrawal that went through.
 */
type WithdrawTeamDialogProps = {
  t: EventState;
  store: TournamentSession;
  id: string;
  regNo: ReadonlyMap<string, number>;
  onClose: () => void;
};

/** Takes a team out of a running event, and says beforehand what that does to everybody else. */
export function WithdrawTeamDialog({ t, store, id, regNo, onClose }: WithdrawTeamDialogProps) {
  const facts = withdrawalFacts(t, id);
  const { inGroups, knockoutStarted, unfinished } = facts;
  const [kind, setKind] = useState<'Withdrew' | 'DQ'>('Withdrew');
  const [reason, setReason] = useState('');
  const [wantsAnnul, setAnnul] = useState(false);
  // Read once, when the dialog opens: ticked if a match was unfinished then. Later changes to
  // `unfinished` can show or hide the box but leave its value alone.
  const [forfeitOpen, setForfeitOpen] = useState(unfinished.length > 0);
  const [typed, setTyped] = useState('');
  // The two radio groups add their own suffix to this id, so choosing a kind can't unset the annul
  // choice.
  const radioName = useId();
  const action = useSyncedAction();

  const name = entryName(t, id);
  const canAnnul = !knockoutStarted && !t.format?.koOnly;
  // Another laptop may start the knockout while this is open.
  const annul = wantsAnnul && canAnnul;
  const deed = kind === 'DQ' ? 'Disqualify' : 'Withdraw';
  const said = whatHappens(t, id, facts, annul);
  // Case and outer spaces don't count: ` red ` confirms `Red`. Spaces inside the name do.
  const isTyped = typed.trim().toLowerCase() === name.trim().toLowerCase();

  /** A match that another laptop has ended meanwhile is no longer open, and keeps its result. */
  async function withdrawNow({ force }: { force: boolean }) {
    // Nothing is withdrawn before this answers; without an event the attempt ends as
    // `sync-failed`.
    const event = await store.freshEvent({ force });
    if (!event) return 'sync-failed';
    // Compares the full wording, not single fields. If the form said 1 match was left and another
    // desk has since entered its result, the fresh text differs and nobody is withdrawn. There is
    // no await between this check and `withdraw`, so no other desk's change can slip in between.
    if (whatHappens(event, id, withdrawalFacts(event, id), annul) !== said) return CHANGED_TEXT;
    const why = reason.trim();
    // With kind `DQ`, ` late ` is sent as `DQ: late` and a blank reason as plain `DQ`.
    store.team.withdraw(id, { reason: why ? `${kind}: ${why}` : kind, annul, forfeitOpen });
    return null;
  }
  // Closes only on a truthy answer from `run`; after a refusal the form and everything typed in it
  // remain.
  async function withdraw() {
    if (await action.run(withdrawNow, goAloneQuestion(`${deed} ${name}`))) onClose();
  }

  return (
    <ModalDialog title={kind === 'DQ' ? 'Disqualify a team' : 'Withdraw a team'} onClose={onClose}>
      <div className="bx-stack">
        <EntryLabel t={t} id={id} regNo={regNo} strong />
        <div className="bx-row" style={{ columnGap: 'var(--space-5)' }}>
          {(['Withdrew', 'DQ'] as const).map((value) => (
            <label key={value} className="bx-check">
              <input type="radio" name={`${radioName}-kind`} checked={kind === value} onChange={() => setKind(value)} />
              {value === 'DQ' ? 'Disqualified (DQ)' : value}
            </label>
          ))}
        </div>
        <TextField
          label="Reason (shown at the desk)"
          maxLength={100}
          autoComplete="off"
          value={reason}
          onChange={(event) => setReason(event.target.value)}
        />
        {inGroups && (
          <fieldset className="bx-team-choice">
            <legend style={{ ...subheadStyle, marginBottom: 'var(--space-2)' }}>Their group matches</legend>
            <label className="bx-check bx-check--lines">
              <input type="radio" name={`${radioName}-annul`} checked={!annul} onChange={() => setAnnul(false)} />
              <strong>Opponents get the win for the matches left</strong>
              <span className="bx-hint">{walkoverText(facts)}</span>
            </label>
            <label className="bx-check bx-check--lines">
              <input type="radio" name={`${radioName}-annul`} checked={annul} onChange={() => setAnnul(true)} />
              <strong>Annul: remove all their results; opponents rest</strong>
              <span className="bx-hint">
                Every match they played is removed from the standings for everyone, and the opponents they have not met
                yet rest that round. {annulHint(facts)}
              </span>
            </label>
          </fieldset>
        )}
        {!inGroups && canAnnul && (
          <label className="bx-check">
            <input type="checkbox" checked={annul} onChange={(event) => setAnnul(event.target.checked)} />
            Annul their results — every match they played is removed from the standings for everyone.
          </label>
        )}
        {unfinished.length > 0 && (!inGroups || annul) && (
          <label className="bx-check">
            <input type="checkbox" checked={forfeitOpen} onChange={(event) => setForfeitOpen(event.target.checked)} />
            <span>
              {forfeitLabel(facts)}
              {unfinished.map((match) => ` · vs ${match}`).join('')}
            </span>
          </label>
        )}
        <p style={{ ...noticeBoxStyle, lineHeight: 1.5 }}>
          <strong>What happens:</strong> {said}
        </p>
        <Refusal text={action.refusal} />
        <TextField
          label={`Type the team name to confirm: ${name}`}
          autoComplete="off"
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <div className="bx-card__actions">
          <Button type="button" variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          <Button type="button" variant="danger" disabled={!isTyped || action.isBusy} onClick={withdraw}>
            {action.isBusy ? 'Syncing every desk…' : `${deed} ${name}`}
          </Button>
        </div>
      </div>
    </ModalDialog>
  );
}
