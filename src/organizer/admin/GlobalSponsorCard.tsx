/*
 * Reads the platform's sponsor, lets an administrator edit its name, logo and link, and saves only
 * what was touched. The fields show the stored values with the edits laid over them, so a fresh
 * reading can replace the stored part without losing what is typed. Saving reads once more,
 * compares, writes, and reads again. Only after all of that are the edits dropped and the badge
 * shown.
 */
import { useState } from 'react';
import { uploadImage } from '../../backend/client/uploads';
import { fetchSiteSponsor, saveSiteSponsor } from '../../backend/communities/siteSponsor';
import { Button } from '../../kit/controls/Button';
import { ImageUrlField } from '../../kit/fields/ImageUrlField';
import { SavingFields } from '../../kit/fields/SavingFields';
import { TextField } from '../../kit/fields/TextField';
import { useRead } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { checkNotChanged } from '../../shared/checkNotChanged';
import { completeAddress, WRONG_ADDRESS_TEXT } from '../../shared/webAddress';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';

/**
 * The fields' form of a sponsor: a missing logo or link is an empty string here, while the stored
 * one may have null.
 */
type SponsorTexts = { name: string; logo: string; url: string };
/**
 * Has two uses: what the fields show when nothing is stored, and the patch that clears all three
 * values at once.
 */
const NO_SPONSOR: SponsorTexts = { name: '', logo: '', url: '' };

/** The one sponsor that the whole platform presents. */
export function GlobalSponsorCard() {
  const sponsor = useRead(fetchSiteSponsor);
  /** What somebody typed, for the fields that they touched. */
  const [edits, setEdits] = useState<Partial<SponsorTexts>>({});
  // Set after a complete save, and taken back by the next edit or the next attempt.
  const [isSaved, setSaved] = useState(false);
  // Keeps the save button disabled while a logo is on its way, so that the form isn't saved
  // without its address.
  const [isUploading, setUploading] = useState(false);
  const { busy, error, run } = useAction();
  // Undefined means that no answer has come yet. The text fields and the button wait for it, since
  // otherwise empty fields would look like an empty sponsor.
  const isUnread = sponsor.data === undefined;
  const { name, logo, url } = sponsor.data ?? NO_SPONSOR;
  // The edits come last and win. With a stored name "A", no logo, and an edit of only the link to
  // "x", this gives name "A", logo "" and link "x".
  const shown: SponsorTexts = { name, logo: logo ?? '', url: url ?? '', ...edits };
  // Null stands for an address that can't be used: it brings up the error under the field and
  // blocks saving.
  const link = completeAddress(shown.url);
  // True when a logo or a link is shown without a name; it only switches on the hint. The clearing
  // itself happens in save.
  const isNameless = !shown.name.trim() && (shown.logo || shown.url) !== '';

  function edit(change: Partial<SponsorTexts>) {
    // Adds to the edits as they are at that moment, so a logo that arrives after an upload doesn't
    // undo what was typed meanwhile.
    setEdits((now) => ({ ...now, ...change }));
    setSaved(false);
  }

  async function save() {
    setSaved(false);
    // Only touched fields are listed. The link goes in as completed by completeAddress, the other
    // two trimmed.
    const typed = Object.entries(edits).map(([key, text]) => [key, key === 'url' ? link : text.trim()]);
    // Without a name there is no sponsor: a logo or a link left behind would turn up beside the next one.
    const patch: Partial<SponsorTexts> = shown.name.trim() ? Object.fromEntries(typed) : NO_SPONSOR;
    const work = async () => {
      const now = await fetchSiteSponsor();
      // The fresh answer goes into the card before the comparison. If that stops the save, the
      // untouched fields already show what is stored now.
      sponsor.setData(() => now);
      // Gets the patch, the sponsor this card held and the fresh one. It must come before the
      // write: when it throws, nothing is saved.
      checkNotChanged(patch, sponsor.data, now, { name: 'Sponsor name', logo: 'Logo', url: 'Link' });
      await saveSiteSponsor(patch);
      await sponsor.reload();
    };
    // After a failure the edits stay, so that nothing has to be typed again.
    if (!(await run('save', work, 'Could not save the sponsor'))) return;
    // Comes after the reload inside the action; dropped earlier, the fields would fall back to the
    // old values for a moment.
    setEdits({});
    setSaved(true);
  }

  return (
    <Card title="Admin · Global sponsor">
      <form
        className="bx-stack"
        onSubmit={(event) => {
          event.preventDefault();
          void save();
        }}
      >
        <p style={hintTextStyle}>
          A platform-wide "presented by" sponsor shown on the landing page + events board (a per-org sponsor overrides
          it on that org's own surfaces). Leave blank for none.
        </p>
        <ReadTrouble read={sponsor} text="Couldn't read the sponsor — check your connection." />
        <SavingFields isSaving={busy !== null}>
          <TextField
            label="Sponsor name"
            placeholder="Spin Street Toys"
            value={shown.name}
            disabled={isUnread}
            hint={isNameless && 'Without a name there is no sponsor: logo and link go, too.'}
            onChange={(event) => edit({ name: event.target.value })}
          />
          <div className="org-fields">
            <ImageUrlField
              label="Logo"
              folder="sponsors"
              uploadImage={uploadImage}
              onUploading={setUploading}
              value={shown.logo}
              onChange={(next) => edit({ logo: next })}
            />
            <TextField
              label="Link"
              mono
              placeholder="https://"
              value={shown.url}
              disabled={isUnread}
              error={link === null && WRONG_ADDRESS_TEXT}
              onChange={(event) => edit({ url: event.target.value })}
            />
          </div>
        </SavingFields>
        <ErrorLine>{error}</ErrorLine>
        <div className="bx-row">
          <Button
            type="submit"
            disabled={busy !== null || isUploading || isUnread || link === null || Object.keys(edits).length === 0}
          >
            {busy ? 'Saving…' : 'Save global sponsor'}
          </Button>
          {isSaved && <Badge tone="win">Saved</Badge>}
        </div>
      </form>
    </Card>
  );
}
