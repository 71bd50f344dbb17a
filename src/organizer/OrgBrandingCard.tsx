/*
 * Shows the name, logo, accent and verification of an organization and, on request, a form that
 * changes the first three. The form edits a draft and hands onSave a patch with only the fields
 * that differ from the stored ones. When onSave resolves, the card takes the form away; when it
 * rejects, the form stays open with its draft and shows the reason.
 */
import { useState } from 'react';
import { refusalText } from '../backend/client/refusalText';
import { uploadImage } from '../backend/client/uploads';
import type { Organization, OrgPatch } from '../backend/communities/organizations';
import { Button } from '../kit/controls/Button';
import { ColorField } from '../kit/fields/ColorField';
import { ImageUrlField } from '../kit/fields/ImageUrlField';
import { SavingFields } from '../kit/fields/SavingFields';
import { TextField } from '../kit/fields/TextField';
import { mergeDraftFields, useDraftFromProp } from '../kit/hooks/useDraftFromProp';
import { Badge } from '../kit/layout/Badge';
import { Card } from '../kit/layout/Card';
import { communityText } from '../kit/style/accentContrast';
import { mutedTextStyle } from '../kit/style/styleTokens';
import { communityPage } from '../platform/sitePages';
import { ErrorLine } from './ErrorLine';

type OrgBrandingCardProps = {
  /** Undefined until it was read: then there is nothing to edit yet. */
  org: Organization | null | undefined;
  /**
   * Stands in for the name while org is not read yet or has an empty one.
   */
  orgName: string | null;
  /**
   * Changes the badge only; the note about the community page goes by the slug.
   */
  verified: boolean;
  /**
   * Has to reject when saving fails, or the form closes as if the change had been stored.
   */
  onSave: (patch: OrgPatch) => Promise<void>;
};

/** How the organization looks to everybody, and the form that changes it. */
export function OrgBrandingCard({ org, orgName, verified, onSave }: OrgBrandingCardProps) {
  const [isEditing, setEditing] = useState(false);
  // Without an organization this is a CSS variable and not a hex colour, so communityText is
  // handed both kinds.
  const accent = org?.accentColor ?? 'var(--accent)';
  // With || an empty name falls through as well: "" and an orgName of null give "Organization",
  // and its "O" fills the logo's place when there is no image.
  const name = org?.name || orgName || 'Organization';
  const page = communityPage(org?.slug);
  return (
    <Card>
      <div className="org-brand__bar" style={{ background: `linear-gradient(90deg, ${accent}, transparent)` }} />
      <div className="org-brand">
        <div className="org-brand__logo" style={{ borderColor: accent, color: communityText(accent) }}>
          {org?.logoUrl ? <img key={org.logoUrl} src={org.logoUrl} alt="" /> : name.charAt(0)}
        </div>
        <div className="org-brand__text">
          <div className="org-title">
            <h2 className="org-brand__name">{name}</h2>
            {verified ? (
              <Badge tone="accent" solid dot>
                Verified
              </Badge>
            ) : (
              <Badge>Unverified</Badge>
            )}
          </div>
          {page && (
            <a
              style={{ ...mutedTextStyle, color: 'var(--accent-text)' }}
              href={page}
              target="_blank"
              rel="noopener noreferrer"
            >
              {page.replace(/^https?:\/\//, '')} ↗
            </a>
          )}
          {org && !org.slug && <p style={mutedTextStyle}>Community page — publishes once verified</p>}
        </div>
        <Button variant="secondary" size="sm" disabled={!org} onClick={() => setEditing(!isEditing)}>
          {isEditing ? 'Cancel' : 'Edit branding'}
        </Button>
      </div>
      {org && isEditing && <BrandingForm org={org} onSave={onSave} onSaved={() => setEditing(false)} />}
    </Card>
  );
}

type BrandingFormProps = {
  org: Organization;
  onSave: OrgBrandingCardProps['onSave'];
  onSaved: () => void;
};

/**
 * Mounted anew each time editing begins, so Cancel drops the draft and the next edit starts from
 * the stored values.
 */
function BrandingForm({ org, onSave, onSaved }: BrandingFormProps) {
  // A missing logo becomes an empty string, so the field and the comparison in save work with
  // strings only. Clearing an existing logo therefore sends logoUrl as "".
  const stored = { name: org.name, logoUrl: org.logoUrl ?? '', accentColor: org.accentColor };
  // The parent may read org again while the form is open, which changes stored under the draft;
  // mergeDraftFields settles what the draft becomes then.
  const [draft, setDraft] = useDraftFromProp(stored, mergeDraftFields);
  const [isSaving, setSaving] = useState(false);
  // Locks the Save button during an upload. Until the link arrives the draft still holds the old
  // logo, and a patch made then would leave the new one out.
  const [isUploading, setUploading] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Builds on the newest draft and not on the one of the render that made the handler. A logo link
  // that arrives late thus keeps a name typed in the meantime.
  const edit = (change: Partial<typeof draft>) => setDraft((now) => ({ ...now, ...change }));

  async function save() {
    // A name of blanks only is left out of the patch, so the old one stays while other changes are
    // still saved. Spaces around an unchanged name make no change either.
    const name = draft.name.trim();
    // Spreading false or an empty string adds no key. If only the logo changed to "/images/owl",
    // the patch is { logoUrl: "/images/owl" }.
    const patch: OrgPatch = {
      ...(name && name !== stored.name && { name }),
      ...(draft.logoUrl !== stored.logoUrl && { logoUrl: draft.logoUrl }),
      ...(draft.accentColor !== stored.accentColor && { accentColor: draft.accentColor }),
    };
    setSaving(true);
    setError(null);
    try {
      // With nothing changed the server is not asked, but the form closes all the same.
      if (Object.keys(patch).length > 0) await onSave(patch);
      onSaved();
    } catch (reason) {
      setError(refusalText(reason));
      // Reset only after a failure, so the organizer can try again; after a success onSaved takes
      // the whole form away.
      setSaving(false);
    }
  }

  return (
    <form
      className="bx-stack"
      style={{ marginTop: 'var(--space-4)' }}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        void save();
      }}
    >
      <SavingFields isSaving={isSaving}>
        <TextField
          label="Organization name"
          value={draft.name}
          onChange={(event) => edit({ name: event.target.value })}
        />
        <ImageUrlField
          label="Logo"
          folder="logos"
          uploadImage={uploadImage}
          onUploading={setUploading}
          value={draft.logoUrl}
          onChange={(logoUrl) => edit({ logoUrl })}
        />
        <ColorField label="Accent" value={draft.accentColor} onChange={(accentColor) => edit({ accentColor })} />
      </SavingFields>
      <ErrorLine>{error}</ErrorLine>
      <div>
        <Button type="submit" disabled={isSaving || isUploading}>
          {isSaving ? 'Saving…' : 'Save branding'}
        </Button>
      </div>
    </form>
  );
}
