/*
 * Loads an organization's settings into a form and sends back the fields that were changed. What
 * getOrgSettings finds is kept as `organization`, and draftOf turns it into the stored texts that
 * the draft is compared with, for the unsaved notice as well as for the patch. Typing goes through
 * `edit` into the draft. A save tidies the draft, sends the differing fields together with the
 * organization they were edited from, and then reads the settings again, so the form ends on what
 * is stored now.
 */
import { useEffect, useState } from 'react';
import { refusalText } from '../../../backend/client/refusalText';
import { uploadImage } from '../../../backend/client/uploads';
import type { Organization, OrgPatch } from '../../../backend/communities/organizations';
import { Button } from '../../../kit/controls/Button';
import { ColorField } from '../../../kit/fields/ColorField';
import { ImageUrlField } from '../../../kit/fields/ImageUrlField';
import { TextField } from '../../../kit/fields/TextField';
import { mergeDraftFields, useDraftFromProp } from '../../../kit/hooks/useDraftFromProp';
import { useUnsavedNotice, type OnUnsaved } from '../../../kit/hooks/useUnsavedNotice';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { errorTextStyle, mutedTextStyle, subheadStyle } from '../../../kit/style/styleTokens';
import { jsonEqual } from '../../../shared/jsonEqual';
import { completeAddress, WRONG_ADDRESS_TEXT } from '../../../shared/webAddress';

type OrganizationCardProps = {
  getOrgSettings: () => Promise<Organization | null>;
  /**
   * `read` is the organization that the form was showing when Save was pressed, so the patch
   * travels with the state it was made from.
   */
  saveOrgSettings: (patch: OrgPatch, read: Organization) => Promise<void>;
  onUnsaved: OnUnsaved;
};

/**
 * No field is optional here, so the inputs always have a value and save can compare field by
 * field.
 */
type Draft = Required<OrgPatch>;

/**
 * A missing value and an empty one both become '', so a logo that was never set and an untouched
 * empty input do not count as a change. For null, before loading ends, all fields are empty.
 */
const draftOf = (organization: Organization | null): Draft => ({
  name: organization?.name ?? '',
  accentColor: organization?.accentColor ?? '',
  logoUrl: organization?.logoUrl ?? '',
  sponsorName: organization?.sponsorName ?? '',
  sponsorLogoUrl: organization?.sponsorLogoUrl ?? '',
  sponsorUrl: organization?.sponsorUrl ?? '',
});

export function OrganizationCard({ getOrgSettings, saveOrgSettings, onUnsaved }: OrganizationCardProps) {
  const [organization, setOrganization] = useState<Organization | null>(null);
  // Built anew on each render, so it has to be compared by content, as jsonEqual does below;
  // comparing the objects themselves would report unsaved changes all the time.
  const stored = draftOf(organization);
  const [draft, setDraft] = useDraftFromProp(stored, mergeDraftFields);
  useUnsavedNotice(!jsonEqual(draft, stored), onUnsaved);
  const [status, setStatus] = useState<'idle' | 'saving' | 'saved' | { refusal: string }>('idle');

  useEffect(() => {
    // Set by the cleanup, so an answer that arrives after the card is gone, or after
    // getOrgSettings was replaced, is dropped.
    let left = false;
    getOrgSettings()
      .then((found) => {
        // A null answer leaves the loading text in place, just as a failed read does.
        if (!left) setOrganization(found);
      })
      // Stays on "Loading organization…": there is nothing to edit without it.
      .catch(() => {});
    return () => {
      left = true;
    };
  }, [getOrgSettings]);

  if (!organization) {
    return (
      <Card title="Organization">
        <p style={mutedTextStyle}>Loading organization…</p>
      </Card>
    );
  }

  const edit = (patch: Partial<Draft>) => {
    // An upload ends long after it began: what was typed meanwhile stays.
    setDraft((now) => ({ ...now, ...patch }));
    // Takes away an old "Saved" or refusal. During a save it also tells the success branch that
    // something newer was typed, as that branch looks for 'saving'.
    setStatus('idle');
  };

  // null means that the text cannot be made into an address: the field then shows the error and
  // the button is disabled. Otherwise this completed form, not the typed one, is what gets saved.
  const sponsorUrl = completeAddress(draft.sponsorUrl);

  async function save(read: Organization, typed: Draft) {
    // A blank name falls back to the stored one: with "Spin Club" stored, typing two spaces gives
    // "Spin Club" again, and the name is then not part of the patch.
    const next = { ...typed, name: typed.name.trim() || stored.name };
    // Unchanged fields stay out of the patch, so saving a new colour does not write back an old
    // sponsor name that someone else may have replaced meanwhile.
    const keys = (Object.keys(next) as (keyof Draft)[]).filter((key) => next[key] !== stored[key]);
    // Puts the trimmed name and the completed link into the inputs, so they match what is sent.
    setDraft(next);
    setStatus('saving');
    try {
      // With nothing changed no request is made, but the status still becomes 'saved' and the
      // settings are still read again.
      if (keys.length > 0) await saveOrgSettings(Object.fromEntries(keys.map((key) => [key, next[key]])), read);
      // What was typed in the meantime is not saved yet.
      setStatus((now) => (now === 'saving' ? 'saved' : now));
    } catch (error) {
      // Unlike success, a refusal is shown even if something was typed during the save.
      setStatus({ refusal: refusalText(error) });
    }
    // Also a refusal may mean that something else stands there now.
    setOrganization((await getOrgSettings().catch(() => null)) ?? read);
  }

  return (
    <Card title="Organization">
      <div className="bx-stack">
        <div className="bx-row">
          {organization.verified ? (
            <Badge tone="accent">Verified org</Badge>
          ) : (
            <>
              <Badge>Not verified</Badge>
              <span className="bx-hint">Contact Osterwyn to make this an official org.</span>
            </>
          )}
        </div>
        <TextField
          label="Organization name"
          value={draft.name}
          onChange={(event) => edit({ name: event.target.value })}
        />
        <ColorField
          label="Accent color"
          showsValue
          value={draft.accentColor}
          onChange={(accentColor) => edit({ accentColor })}
        />
        <TextField
          label="Logo URL (optional)"
          placeholder="https://…"
          value={draft.logoUrl}
          onChange={(event) => edit({ logoUrl: event.target.value })}
        />
        <h4 style={subheadStyle}>Event sponsor</h4>
        <p className="bx-hint">
          Shown on your live feeds, winner cards and event listings — sell this to a local shop.
        </p>
        <TextField
          label="Sponsor name"
          placeholder="Spin Street Toys"
          value={draft.sponsorName}
          onChange={(event) => edit({ sponsorName: event.target.value })}
        />
        <ImageUrlField
          label="Sponsor logo"
          folder="sponsors"
          uploadImage={uploadImage}
          value={draft.sponsorLogoUrl}
          onChange={(sponsorLogoUrl) => edit({ sponsorLogoUrl })}
        />
        <TextField
          label="Sponsor link"
          mono
          placeholder="https://…"
          value={draft.sponsorUrl}
          error={sponsorUrl === null && WRONG_ADDRESS_TEXT}
          onChange={(event) => edit({ sponsorUrl: event.target.value })}
        />
        <div className="bx-row">
          <Button
            disabled={status === 'saving' || sponsorUrl === null}
            onClick={() => sponsorUrl !== null && void save(organization, { ...draft, sponsorUrl })}
          >
            {status === 'saving' ? 'Saving…' : 'Save organization'}
          </Button>
          {status === 'saved' && (
            <Badge tone="win" dot>
              Saved
            </Badge>
          )}
          {organization.slug && <span style={mutedTextStyle}>Slug: {organization.slug}</span>}
        </div>
        {typeof status === 'object' && (
          <p role="alert" style={errorTextStyle}>
            {status.refusal}
          </p>
        )}
      </div>
    </Card>
  );
}
