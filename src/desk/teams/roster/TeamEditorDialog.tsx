/*
 * Edits one team as a draft and hands it to saveTeamDraft. On each render the draft is checked
 * against the event, which yields errors, warnings, collisions with other teams and, for an online
 * team, its readiness for check-in; these decide whether Save is enabled. Moves from other teams
 * and answers about changed names are collected beside the draft and take effect only on saving.
 * Saving first fetches the newest event and stops if something the form relied on has changed
 * there.
 */
import { useState } from 'react';
import { uploadImage } from '../../../backend/client/uploads';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { TEAM_FORMAT_3V3 } from '../../../engine/team/teamFormatPreset';
import { isTeamSwiss } from '../../../engine/team/teamGroups';
import { deckPartValues } from '../../../gear/checkEntryDecks';
import { setComboSlot } from '../../../gear/comboSlots';
import { DeckPartsGrid } from '../../../gear/DeckPartsGrid';
import { randomTestDeck } from '../../../gear/randomTestDeck';
import { usePartCatalog, usePartsIndex } from '../../../gear/usePartsIndex';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { ImageUrlField } from '../../../kit/fields/ImageUrlField';
import { TextField } from '../../../kit/fields/TextField';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';
import { useDraftFromProp } from '../../../kit/hooks/useDraftFromProp';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { errorTextStyle, subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { canonHandle } from '../../../shared/canonHandle';
import { jsonEqual } from '../../../shared/jsonEqual';
import { formatPlayerCount, stripAt } from '../../../shared/texts';
import type { TournamentSession } from '../../store/deskStore';
import { checkInReadiness } from '../draft/checkInReadiness';
import { checkRoster, noteOnSuggestion, rowLabel, type Collision, type OnlineSeats } from '../draft/checkRoster';
import { mergeTeamDraft } from '../draft/mergeTeamDraft';
import { renamedPlayers, type RenamedPlayer } from '../draft/renamedPlayers';
import {
  emptyTeamMember,
  LOGO_TOO_LONG,
  MAX_LOGO_LENGTH,
  MAX_NAME_LENGTH,
  teamDraftOf,
  TOO_LATE_TEXT,
  type TeamDraft,
  type TeamDraftMember,
} from '../draft/teamDraft';
import { withKnownPlayers } from '../draft/withKnownPlayers';
import { teamNamesIn } from '../draft/teamMembers';
import { useCachedAccountSearch } from '../search/usePlayerSearch';
import { MemberNotes } from './MemberNotes';
import { saveTeamDraft, type ConfirmedMove, type ServerFollowUp } from './saveTeamDraft';
import { TEAM_EDITOR_SHEET } from './teamEditorSheet';
import { TeamMemberRow } from './TeamMemberRow';

/**
 * Takes the place of uploadImage when the cloud is off. It rejects instead of throwing, so the
 * field meets it like a failed upload; a pasted address works without it.
 */
const refuseUpload = () => Promise.reject(new Error('Sign in to upload a logo, or paste its address.'));

type TeamEditorDialogProps = {
  t: EventState;
  store: TournamentSession;
  /**
   * The starting point for a team that isn't in the event yet. For one that is, only the id counts
   * and the content is read from the event.
   */
  draft: TeamDraft;
  onClose: () => void;
  regSeats: OnlineSeats;
  /** Entries that signed up online, with the team's name there. */
  regEntries: ReadonlyMap<string, string>;
  /**
   * Not used by the form itself, just handed on to saveTeamDraft.
   */
  followUp: ServerFollowUp;
};

/** The one form for a team: a new one, a changed one, a saved one, one that signed up online. */
export function TeamEditorDialog(props: TeamEditorDialogProps) {
  const { t, store, draft: given, onClose, regSeats, regEntries, followUp } = props;
  injectStyleOnce('bx-team-editor-style', TEAM_EDITOR_SHEET);
  // An id alone isn't enough, as the entry may not be in this event. The title, the readiness
  // check, the too-late rule and the comparison in save() depend on this.
  const stored = given.id !== undefined && findTeam(t, given.id) !== undefined;
  // Built anew from the event on each render, so that a change saved on another laptop reaches the
  // form. mergeTeamDraft is there to reconcile it with what has been typed.
  const start = stored ? teamDraftOf(t, given.id) : given;
  const [draft, setDraft] = useDraftFromProp(start, mergeTeamDraft);
  const [openDeck, setOpenDeck] = useState<number | null>(null);
  // Confirmed moves by row number. Read them through moveOf, since the row may hold another player
  // by now.
  const [moves, setMoves] = useState<Record<number, ConfirmedMove | undefined>>({});
  // Keyed by player and new name. An answer for "Anna" therefore doesn't count once the name is
  // changed to "Anne", and the question is asked again.
  const [answers, setAnswers] = useState<Record<string, 'same' | 'substitute'>>({});
  // Set by the first attempt to save with an open question about a name. Until then the rows don't
  // ask, so typing isn't interrupted.
  const [isAsking, setIsAsking] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [isUploading, setUploading] = useState(false);
  // Result of the last comparison with the newest event; each save that gets as far as that
  // comparison sets it again.
  const [hasNews, setHasNews] = useState(false);
  const catalog = usePartCatalog();
  const index = usePartsIndex();
  const search = useCachedAccountSearch(store.cloudEnabled ? store.searchAccounts : null);

  const { members, saved, reg } = draft;
  const { teamSize } = t.format ?? TEAM_FORMAT_3V3;
  // The entries of rows stand in the same order as members, so a row number fits both.
  const { rows, errors, warnings } = checkRoster(t, draft, regSeats, index);
  // Only for an online team that is not yet in the event. Null means that the rule doesn't apply,
  // and canSave passes over it.
  const readiness =
    reg && !stored
      ? checkInReadiness(members, { players: teamSize, reserveRequired: reg.reserveRequired, pending: reg.pending })
      : null;
  const named = members.filter(({ name }) => name.trim());
  // The last row is the reserve and fills no board. With a team size of 3 and the rows Ana, Ben,
  // empty, Cem, three are named but this is 2, so the form warns about a missing player. It can
  // still be saved.
  const playerCount = members.slice(0, -1).filter(({ name }) => name.trim()).length;
  // This version is what gets saved, and renamed players are looked for in it as well; the fields
  // keep showing draft.
  const seated = withKnownPlayers(t, draft);
  const renamed = renamedPlayers(t, seated);
  const answerOf = (one: RenamedPlayer) => answers[answerKey(one)];
  const undecided = renamed.filter((one) => !answerOf(one));

  const teamName = draft.name.trim();
  // Takes the event as a parameter because save() asks it of both the rendered and the newest one.
  // Case doesn't matter: "Storm" is looked up as "storm". A taken name is a warning and doesn't
  // block saving.
  const isTakenIn = (event: EventState) => teamNamesIn(event, draft.id).has(teamName.toLowerCase());
  const isNameTaken = isTakenIn(t);
  // Measured after trimming. Unlike a taken name, this blocks saving.
  const isLogoLong = draft.logoUrl.trim().length > MAX_LOGO_LENGTH;
  // A Swiss pairs whoever is there; a drawn bracket has no place for a new team.
  const isTooLate = !stored && t.rounds.length > 0 && !(draft.id && isTeamSwiss(t));

  /** A confirmed move belongs to the handle it was confirmed for. */
  const moveOf = (row: number) => {
    // Suppose row 2 was confirmed for one handle and another is typed there: the result is null,
    // and the collision is open again. Typing the first handle back makes the confirmation count
    // once more.
    const move = moves[row];
    return move && move.handle === canonHandle(members[row]?.handle ?? '') ? move : null;
  };
  const hasOpenCollision = rows.some(({ collision }, row) => collision && !moveOf(row));
  // Undecided renames are left out on purpose: the button has to stay usable, because pressing it
  // is what brings up the question.
  const canSave =
    teamName !== '' &&
    errors.length === 0 &&
    !isLogoLong &&
    !isTooLate &&
    !hasOpenCollision &&
    (!readiness || readiness.ready);

  // Works on the latest draft, not the one of this render, so two changes in quick succession
  // don't undo each other.
  const patch = (change: Partial<TeamDraft>) => setDraft((now) => ({ ...now, ...change }));
  function patchRow(row: number, change: Partial<TeamDraftMember>) {
    setDraft((now) => ({
      ...now,
      members: now.members.map((member, at) => {
        if (at !== row) return member;
        // What was noted about somebody says nothing of the next one.
        const { note, ...kept } = member;
        // A deck change keeps the note, while a change with a name or handle in it drops it. The
        // change is spread last, so a note of its own replaces the old one.
        return { ...kept, ...(note && !('name' in change) && !('handle' in change) && { note }), ...change };
      }),
    }));
  }
  // Empties the row without removing it. Captain, moves and the reserve's place all go by row
  // number and would shift otherwise.
  const clearRow = (row: number) =>
    setDraft((now) => ({ ...now, members: now.members.map((one, at) => (at === row ? emptyTeamMember() : one)) }));

  // Compared with the start and not with an empty form, so a saved or online team that was merely
  // opened closes without a question.
  const hasChanges = !jsonEqual(draft, start);
  useAskBeforeLeaving(hasChanges);
  function closeFromOutside() {
    if (!hasChanges || window.confirm('Close this form? What you typed in it is not saved yet.')) onClose();
  }

  // Asks twice, the second time with what it means for the other team. Nobody is moved yet: the
  // move is noted for the row and can be undone until saving.
  function confirmMove(row: number, collision: Collision) {
    const member = members[row]!;
    const handle = canonHandle(member.handle);
    // Without a name the handle stands in for it.
    const who = `${member.name.trim() || `@${handle}`} (@${handle})`;
    const team = teamName || 'this team';
    if (!window.confirm(`${who} already plays for ${collision.label} at this event.\n\nMove them to ${team}?`)) return;
    const consequence = moveConsequence(t, collision, handle, regEntries);
    if (!window.confirm(`Yes, move ${who} to ${team}?\n\n${consequence}`)) return;
    // The handle is stored with the collision, because moveOf compares it with what the row holds
    // later.
    setMoves((now) => ({ ...now, [row]: { ...collision, handle } }));
  }

  /**
   * A roster is stored whole: what another laptop saved a moment ago must come into the form first. A new team may have
   * been added there, too.
   */
  async function save() {
    // Returns before anything is fetched or stored. Once the rows have been answered, Save has to
    // be pressed again.
    if (undecided.length > 0) {
      setIsAsking(true);
      return;
    }
    // What the staff member could see and decide on. For a team in the event that is its whole
    // roster; for a new one it is whether a round exists, whether the name is taken, who plays
    // elsewhere, and the warnings. If "Storm" was free at rendering and is taken in the newest
    // event, the second value goes from false to true and counts as news.
    const restsOn = (one: EventState) => {
      if (stored) return teamDraftOf(one, given.id);
      const check = checkRoster(one, draft, regSeats, index);
      const elsewhere = check.rows.map(({ collision }) => collision);
      return [one.rounds.length > 0, isTakenIn(one), elsewhere, check.warnings];
    };
    // Makes the form inert during the wait, so the draft this function works with is still the one
    // on screen.
    setSaving(true);
    const event = await store.newestEvent();
    setSaving(false);
    // Here t is the event of the render in which Save was pressed. A later press compares from its
    // own render, so news that has reached the form by then no longer stops it.
    const isNews = !jsonEqual(restsOn(t), restsOn(event));
    setHasNews(isNews);
    if (isNews) return;
    // Gets the newest event, not t, so nothing is built on an old state. A confirmed move goes
    // along only if its row still collides; one whose collision has gone is dropped. Substitutes
    // are passed as row numbers, and a player answered as "same" isn't among them.
    saveTeamDraft({
      t: event,
      store,
      draft: seated,
      moves: members.flatMap((_, row) => (rows[row]?.collision && moveOf(row)) || []),
      regEntries,
      substitutes: new Set(renamed.filter((one) => answerOf(one) === 'substitute').map(({ row }) => row)),
      integrated: index.integrated,
      followUp,
    });
    // The others should have it before they save.
    void store.sync();
    onClose();
  }

  // The order matters: a team already in the event is edited even if its draft also carries reg or
  // saved.
  const title = stored ? 'Edit team' : reg ? 'Check in a pre-registered team' : saved ? 'Add a saved team' : 'Add team';
  return (
    <ModalDialog title={title} width={760} onClose={closeFromOutside}>
      <div className="bx-stack" inert={isSaving}>
        {saved && (
          <p className="bx-hint">
            From the saved team <strong>{saved.name}</strong> ({kindOf(saved.status)})
            {saved.link
              ? " — linked on save, so today's result goes to that team."
              : ' — not linked (Vud Odiro is not available here).'}
            {leftText(saved.left)}
          </p>
        )}
        {reg && (
          <p className="bx-hint">
            Pre-registered online as <strong>{reg.name}</strong> ({kindOf(reg.status)}). Their decks are filled in.
            Replace or add anyone right here — no acceptance needed at the desk.
            {leftText(reg.left)}
            {reg.optionalLeft.length > 0 &&
              ` Not seated: ${reg.optionalLeft.join(', ')} — invited as the reserve, not accepted yet; the reserve is optional here (add one yourself, or check in without).`}
          </p>
        )}
        <div className="bx-team-editor__team">
          <TextField
            label="Team name"
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
            autoFocus
            autoComplete="off"
            maxLength={MAX_NAME_LENGTH}
            value={draft.name}
            hint={isNameTaken && <span style={warningTextStyle}>⚠ Another team already has this name.</span>}
            onChange={(event) => patch({ name: event.target.value })}
          />
          <div>
            <ImageUrlField
              label="Logo (optional)"
              folder="teams"
              value={draft.logoUrl}
              uploadImage={store.cloudEnabled ? uploadImage : refuseUpload}
              onUploading={setUploading}
              onChange={(logoUrl) => patch({ logoUrl })}
            />
            {isLogoLong && <p style={errorTextStyle}>✗ {LOGO_TOO_LONG[0]!.toUpperCase() + LOGO_TOO_LONG.slice(1)}.</p>}
          </div>
        </div>
        <h4 style={subheadStyle}>Players — ★ marks the captain; the last row is the reserve</h4>
        <ul className="bx-team-editor__rows">
          {members.map((member, row) => (
            <TeamMemberRow
              key={row}
              m={member}
              rowLabel={rowLabel(members, row)}
              captain={draft.captain === row}
              onCaptain={() => patch({ captain: row })}
              search={search}
              onChange={(change) => patchRow(row, change)}
              noteFor={noteOnSuggestion(t, draft, regSeats, row)}
              deckCount={rows[row]!.deckCount}
              deckBad={rows[row]!.clashKeys.size > 0}
              deckOpen={openDeck === row}
              onDeck={() => setOpenDeck(openDeck === row ? null : row)}
            >
              <MemberNotes
                member={member}
                isPending={readiness?.pendingRows.includes(row) ?? false}
                collision={rows[row]!.collision}
                isMoving={moveOf(row) !== null}
                renamed={isAsking ? undecided.find((one) => one.row === row) : undefined}
                onClear={() => clearRow(row)}
                onMove={(collision) => confirmMove(row, collision)}
                onUndoMove={() => setMoves((now) => ({ ...now, [row]: undefined }))}
                onAnswer={(one, answer) => setAnswers((now) => ({ ...now, [answerKey(one)]: answer }))}
              />
              {openDeck === row && (
                <DeckPartsGrid
                  decks={[{ name: `${member.name.trim() || rowLabel(members, row)} — deck`, combos: member.deck }]}
                  catalog={catalog}
                  clashKeys={rows[row]!.clashKeys}
                  onPart={(_, bey, slot, part, type) =>
                    patchRow(row, {
                      deck: member.deck.map((combo, at) =>
                        at === bey ? setComboSlot(combo, slot.key, part, type) : combo,
                      ),
                    })
                  }
                  onTestDeck={
                    store.isAdmin
                      ? () => {
                          // The row's own deck is left out because it is about to be replaced; its
                          // parts needn't count as taken.
                          const others = members.filter((_, at) => at !== row);
                          const taken = deckPartValues(others.map(({ deck }) => ({ name: '', combos: deck })));
                          patchRow(row, { deck: randomTestDeck(catalog, taken) });
                        }
                      : undefined
                  }
                />
              )}
            </TeamMemberRow>
          ))}
        </ul>
        <div className="bx-team-editor__findings" aria-live="polite">
          {isTooLate && <p style={errorTextStyle}>✗ {TOO_LATE_TEXT}</p>}
          {hasNews && !isTooLate && (
            <p style={warningTextStyle}>
              {stored
                ? '⚠ Another laptop changed this team just now. The form shows it: check it, then save again.'
                : '⚠ Another laptop saved a team with this name or these players just now. If it is the same team, press Cancel.'}
            </p>
          )}
          {errors.map((error) => (
            <p key={error} style={errorTextStyle}>
              ✗ {error}
            </p>
          ))}
          {warnings.map((warning) => (
            <p key={warning} style={warningTextStyle}>
              ⚠ {warning}
            </p>
          ))}
          {readiness && !readiness.ready && (
            <p style={errorTextStyle}>
              ✗ Not ready to check in: {readiness.missing.join(' · ')}.
              {readiness.pendingRows.length > 0 &&
                ' Replace them with your own pick (no acceptance needed), or let them accept on their phone and check in again.'}
            </p>
          )}
          {!readiness && !isTooLate && named.length > 0 && playerCount < teamSize && (
            <p style={warningTextStyle}>
              ⚠ {formatPlayerCount(playerCount)} — a team plays {teamSize} boards. You can still save and add the rest
              later.
            </p>
          )}
        </div>
        <div className="bx-card__actions">
          <Button type="button" variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          <Button type="button" disabled={!canSave || isSaving || isUploading} onClick={() => void save()}>
            {isSaving ? 'Saving…' : stored ? 'Save team' : reg ? 'Check in team' : 'Add team'}
          </Button>
        </div>
      </div>
    </ModalDialog>
  );
}

/** An answer holds for one new name. */
const answerKey = ({ mid, now }: RenamedPlayer) => `${mid} ${now}`;

/**
 * Any status other than "active" counts as a player team.
 */
const kindOf = (status: string) => (status === 'active' ? 'official' : 'player team');
/**
 * Gives false for an empty list, which React renders as nothing.
 */
const leftText = (left: readonly string[]) =>
  left.length > 0 && ` Left off (more players than this event's rows): ${left.join(', ')}.`;

/**
 * Tells what a move does to the team the player leaves, in three cases: signed up online without
 * an entry here, an entry that came from online, and a walk-in. It only words the question; the
 * moving itself is left to saving.
 */
function moveConsequence(
  t: EventState,
  { label, entry, reg }: Collision,
  handle: string,
  regEntries: ReadonlyMap<string, string>,
): string {
  // Without an entry there is no roster at this desk to shrink, so just the online registration is
  // affected.
  if (!entry) {
    return `They come off ${reg}'s online pre-registration here — its ★ captain and the player who registered it are told. ${reg}'s saved roster doesn't change.`;
  }
  // Found in regEntries means the entry signed up online, possibly under another name than its
  // label, so both are given.
  const online = regEntries.get(entry);
  if (online) {
    return `They come off ${label} (pre-registered online as ${online} — its ★ captain and the player who registered it are told).`;
  }
  // Counts who stays: of 4 members, one with this handle leaves 3. Both sides are compared as
  // canonical handles without the @, or the leaving player would be counted as staying. The entry
  // must exist in t, which holds as the collision was found in the same event.
  const left = findTeam(t, entry)!.members.filter((member) => canonHandle(stripAt(member.handle ?? '')) !== handle);
  return `They come off ${label} — a walk-in team: it is left with ${formatPlayerCount(left.length)}; add a replacement there.`;
}
