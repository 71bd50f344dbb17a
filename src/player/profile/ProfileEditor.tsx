/*
 * Reads the player's account and lets them edit it as a draft, which goes to the server through
 * saveProfile. The form keeps two accounts apart: filledFrom, which the draft began from, and
 * account, the latest one read. Comparing the draft with both tells whether something is unsaved,
 * or whether a save that seemed to fail went through after all. An edit clears the outcome of the
 * last save, and a running upload blocks the next. After a save the form is filled from the
 * server's answer before the parent hears of it.
 */
import { useEffect, useRef, useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { fetchMyHandleChanges, fetchMyPlayerAccount, type HandleQuota } from '../../backend/players/myAccount';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import { COMMUNITY_HUB_URL } from '../../config';
import { usePartCatalog, usePartsIndex } from '../../gear/usePartsIndex';
import { AsyncButton } from '../../kit/controls/AsyncButton';
import { SavingFields } from '../../kit/fields/SavingFields';
import { TextField } from '../../kit/fields/TextField';
import { useAskBeforeLeaving } from '../../kit/hooks/useAskBeforeLeaving';
import { useRead } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { errorTextStyle, positiveTextStyle } from '../../kit/style/styleTokens';
import { playerPage } from '../../platform/sitePages';
import { jsonEqual } from '../../shared/jsonEqual';
import { AuraPicker } from './AuraPicker';
import { HandleChangeNotice } from './HandleChangeNotice';
import {
  explainHandleChange,
  friendlyHandleError,
  HANDLE_HINT_EXISTING,
  HANDLE_HINT_NEW,
  handleOf,
} from './handleRules';
import { PhotoField } from './PhotoField';
import { draftOf, saveProfile, signatureToSave, type ProfileDraft } from './profileDraft';
import { SignatureBeyPicker } from './SignatureBeyPicker';

/**
 * The file input lies invisible over its label, so that a click on the label opens the chooser.
 * The focus ring is drawn on the label because the transparent input cannot show one. PhotoField
 * relies on these classes.
 */
const SHEET = `
.kvt-edit { display: flex; flex-direction: column; gap: var(--space-5); }
.kvt-edit p { margin: 0; }
.kvt-edit__nophoto { border: 1px dashed var(--line-strong); background: var(--ink-800); }
.kvt-edit__file { position: absolute; inset: 0; opacity: 0; font-size: 0; cursor: pointer; }
.kvt-edit label:has(> .kvt-edit__file) { overflow: hidden; }
.kvt-edit label:has(> .kvt-edit__file:focus-visible) { box-shadow: var(--ring); }
/* Save stays in sight below the form. */
.kvt-edit__save { position: sticky; bottom: 0; z-index: 2; display: flex; flex-direction: column; gap: var(--space-2); padding: var(--space-3) 0; border-top: 1px solid var(--line); background: var(--surface-card); }
/* A sheet's own padding would leave a gap below it. */
.kvt-sheet .kvt-edit__save {
  --below: calc(env(safe-area-inset-bottom) + var(--space-6));
  bottom: calc(-1 * var(--below)); margin-bottom: calc(-1 * var(--below)); padding-bottom: calc(env(safe-area-inset-bottom) + var(--space-3));
  background: var(--bg-app);
}
`;

type ProfileEditorProps = {
  onSaved: (account: PlayerAccount) => void;
  /** The same, unless the form was closed before the answer came. */
  onDone?: () => void;
  /** Whether something was typed that is not saved. */
  onChanged?: (hasChanges: boolean) => void;
  saveLabel?: string;
  /** The signature is picked part by part, not typed. */
  beyPicker?: boolean;
};

/** The player's public profile as a form. It begins with the account as the server has it now. */
export function ProfileEditor(props: ProfileEditorProps) {
  injectStyleOnce('kvt-edit-style', SHEET);
  const account = useRead(fetchMyPlayerAccount);
  // Undefined means not read yet, while null is an answer: there is no profile, and the form opens
  // to create one. Data is tested before the error, so an error does not replace the form while
  // there is data.
  if (account.data !== undefined) return <ProfileForm {...props} account={account.data} />;
  return account.error ? <ReadTrouble read={account} /> : <p className="kvt-empty">Loading…</p>;
}

type ProfileFormProps = ProfileEditorProps & {
  /** Read again behind the form, which goes on with what it was filled from. */
  account: PlayerAccount | null;
};

function ProfileForm(props: ProfileFormProps) {
  const { account, onSaved, onDone, onChanged, saveLabel = 'Save profile', beyPicker = false } = props;
  // Changed by fill alone, together with the draft. It is what the draft is compared with, and
  // what saveProfile is given as the starting point.
  const [filledFrom, setFilledFrom] = useState(account);
  const [draft, setDraft] = useState(() => draftOf(account));
  // A count, not a flag, since avatar and banner can be on their way at once: when the first
  // arrives 2 becomes 1, and saving stays blocked until it is 0.
  const [uploads, setUploads] = useState(0);
  const [isSaving, setSaving] = useState(false);
  // Tells save, which may finish after the form was closed, whether the form is still there. The
  // effect sets it to true each time it runs, because React's strict mode runs the cleanup and
  // then the effect again in development.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);
  const [outcome, setOutcome] = useState<{ error: string } | 'saved' | null>(null);
  const catalog = usePartCatalog();
  const parts = usePartsIndex();

  // Empty for a player without a profile; useHandleQuota then asks for nothing.
  const savedHandle = filledFrom?.handle ?? '';
  const quota = useHandleQuota(savedHandle, draft.handle);
  const notice = explainHandleChange(savedHandle, draft.handle, quota);
  // The server writes the text of a signature that was picked: one typed here would be lost.
  const picksBey = beyPicker || filledFrom?.signatureBey != null;

  // Compared by content, so typing something and taking it back leaves nothing to save.
  const isOther = !jsonEqual(draft, draftOf(filledFrom));
  // It could only be read later that it had been saved.
  const isSavedLate = outcome !== null && isOther && jsonEqual(draft, draftOf(account));
  // Say a save reached the server but its answer was lost: the outcome is an error, filledFrom is
  // still the old account, and the one read later equals the draft. Then isSavedLate is true and
  // nobody is warned about unsaved changes. An upload counts as a change from its start, as its
  // address is not in the draft yet.
  const hasChanges = uploads > 0 || (isOther && !isSavedLate);
  useEffect(() => onChanged?.(hasChanges), [onChanged, hasChanges]);
  useAskBeforeLeaving(hasChanges);

  // Builds on the latest draft, not on the one of this rendering. An upload calls it long after it
  // was started and must not undo what was typed meanwhile. The old outcome goes because it no
  // longer describes the draft.
  const set = (change: Partial<ProfileDraft>) => {
    setDraft((before) => ({ ...before, ...change }));
    setOutcome(null);
  };
  const countUpload = (isBusy: boolean) => setUploads((count) => count + (isBusy ? 1 : -1));

  // Sets both together: with only one of them changed, the form would count as unsaved straight
  // after a save.
  function fill(from: PlayerAccount) {
    setFilledFrom(from);
    setDraft(draftOf(from));
  }

  async function save() {
    setOutcome(null);
    setSaving(true);
    try {
      // Taken apart so that the signature can be left out. The check that follows goes by
      // identity, not content; where it finds no change, bey is false, and spreading false adds no
      // field.
      const { signatureBey, ...texts } = draft;
      // Left out, the stored one stays: another device may have changed it.
      const bey = signatureBey !== (filledFrom?.signatureBey ?? null) && {
        signatureBey: signatureToSave(signatureBey, parts.integrated) as PlayerAccount['signatureBey'],
      };
      const result = await saveProfile({ ...texts, ...bey }, filledFrom);
      if ('found' in result) {
        // Replaces what was typed with the profile that exists. onSaved and onDone are not called,
        // since nothing was saved.
        fill(result.found);
        setOutcome({ error: 'You already have a profile — here it is. Nothing was changed.' });
        return;
      }
      fill(result.saved);
      setOutcome('saved');
      // Called even if the form has been closed, because the account did change. The calls after
      // the isOpen check are meant for a form that is still there.
      onSaved(result.saved);
      if (!isOpen.current) return;
      // Whoever closes it asks nothing any more.
      onChanged?.(false);
      // Comes after the direct onChanged(false), since the effect that reports changes waits for
      // the next rendering, and onDone may close the form before that.
      onDone?.();
    } catch (error) {
      // The draft stays as typed, so the player can correct it and try again. A missing saved
      // handle is passed on as null, not as an empty text.
      setOutcome({ error: friendlyHandleError(refusalText(error), savedHandle || null) });
    } finally {
      // Runs after the early returns as well, so no way out leaves the form in its saving state.
      setSaving(false);
    }
  }

  const publicPage = playerPage(draft.handle);
  return (
    <form className="kvt-edit" onSubmit={(event) => event.preventDefault()}>
      <p className="bx-hint">
        Your public profile is yours — avatar, banner, aura and combo show on your page and in events right away.
        {COMMUNITY_HUB_URL && ' You can also edit the look right on your profile page.'}
      </p>
      {(filledFrom?.verified || filledFrom?.joinCode || publicPage) && (
        <div className="bx-row">
          {filledFrom?.verified && <Badge tone="accent">Verified</Badge>}
          {filledFrom?.joinCode && (
            <span className="bx-hint">
              Venue check-in code <strong>{filledFrom.joinCode}</strong> — tell it to the organizer and they add you in
              seconds.
            </span>
          )}
          {publicPage && (
            <a className="bx-btn bx-btn--ghost bx-btn--sm" href={publicPage} target="_blank" rel="noopener noreferrer">
              View public profile ↗
            </a>
          )}
        </div>
      )}
      <SavingFields isSaving={isSaving}>
        <div className="bx-stack bx-stack--tight">
          <TextField
            label="Handle"
            mono
            value={draft.handle}
            onChange={({ target }) => set({ handle: target.value.toLowerCase() })}
            hint={filledFrom ? HANDLE_HINT_EXISTING : HANDLE_HINT_NEW}
            placeholder="mika_spins"
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
          />
          {notice && (
            <HandleChangeNotice notice={notice} keep={savedHandle} onKeep={() => set({ handle: savedHandle })} />
          )}
        </div>
        <TextField
          label="Display name"
          value={draft.displayName}
          onChange={({ target }) => set({ displayName: target.value })}
          placeholder="Mika Sato"
        />
        <TextField
          label="Tagline"
          value={draft.tagline}
          onChange={({ target }) => set({ tagline: target.value })}
          hint="Optional — up to 80 chars."
          maxLength={80}
        />
        {picksBey ? (
          <SignatureBeyPicker
            bey={draft.signatureBey}
            onChange={(signatureBey) => set({ signatureBey })}
            legacyText={filledFrom?.signatureBey ? null : draft.signatureCombo || null}
            catalog={catalog}
            parts={parts}
          />
        ) : (
          <TextField
            label="Signature combo"
            value={draft.signatureCombo}
            onChange={({ target }) => set({ signatureCombo: target.value })}
            hint="Optional — your main Beyblade."
            placeholder="Wizard Rod 9-60 Ball"
          />
        )}
        <PhotoField
          label="Avatar"
          noun="photo"
          folder="avatars"
          url={draft.avatarUrl}
          onChange={(avatarUrl) => set({ avatarUrl })}
          onBusy={countUpload}
          width={52}
          height={52}
          hint="A square JPG or PNG looks best — it shows on your profile and in matches."
        />
        <PhotoField
          label="Profile banner"
          noun="banner"
          folder="banners"
          url={draft.bannerUrl}
          onChange={(bannerUrl) => set({ bannerUrl })}
          onBusy={countUpload}
          width={120}
          height={44}
          hint="Wide art (roughly 1600×300) for the top of your profile page. Optional — without one you get the aura-tinted default."
        />
        <AuraPicker
          value={draft.auraColor}
          onChange={(auraColor) => set({ auraColor })}
          name={draft.displayName}
          mayPickSpectrum={filledFrom?.tags.includes('developer') ?? false}
        />
      </SavingFields>
      <div className="kvt-edit__save">
        {outcome === 'saved' || isSavedLate ? (
          <output style={positiveTextStyle}>Saved ✓</output>
        ) : (
          outcome && (
            <p role="alert" style={errorTextStyle}>
              {outcome.error}
            </p>
          )
        )}
        <AsyncButton
          block
          size="lg"
          busyText="Saving…"
          disabled={uploads > 0 || !draft.handle.trim() || !draft.displayName.trim() || notice?.kind === 'capped'}
          onClick={save}
        >
          {saveLabel}
        </AsyncButton>
      </div>
    </form>
  );
}

/** Asked for when the typed handle first differs from the saved one, once for each saved handle; null until then. */
function useHandleQuota(saved: string, typed: string): HandleQuota | null {
  // Kept together with the handle it was asked for, so once another handle is saved the old answer
  // no longer counts. A quota of null is an answer too and is not asked for again.
  const [known, setKnown] = useState<{ of: string; quota: HandleQuota | null } | null>(null);
  const isAsked = known?.of === saved;
  // With "mika" saved, typing "mika2" makes this true, and the arriving answer makes it false
  // again through isAsked. Further typing then sends no more requests.
  const isWanted = saved !== '' && handleOf(typed) !== saved && !isAsked;
  useEffect(() => {
    if (!isWanted) return;
    let isShown = true;
    void fetchMyHandleChanges().then((quota) => isShown && setKnown({ of: saved, quota }));
    // Also runs when the typed handle goes back to the saved one before the answer is there. That
    // answer is dropped, and the next difference asks again.
    return () => void (isShown = false);
  }, [isWanted, saved]);
  return isAsked ? known.quota : null;
}
