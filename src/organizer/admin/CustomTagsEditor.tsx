/*
 * Shows each custom tag with a button to delete it, and a small form that adds another. The tags
 * belong to the parent: after adding or deleting, onChanged makes it read them again, and the new
 * list comes back as a prop. Only the draft of the next tag is kept here. Adding and deleting
 * share one useAction, so while either runs, the buttons of both are disabled.
 */
import { useState } from 'react';
import { adminDeleteTagDef, adminUpsertTagDef } from '../../backend/communities/administration';
import { Button } from '../../kit/controls/Button';
import { ColorField } from '../../kit/fields/ColorField';
import { SavingFields } from '../../kit/fields/SavingFields';
import { TextField } from '../../kit/fields/TextField';
import type { RoleTagRow } from '../../kit/people/roleTagInfo';
import { RoleTags } from '../../kit/people/RoleTags';
import { hintTextStyle, panelStyle, subheadStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';
import { customTagSlug } from './customTagSlug';

/**
 * The starting draft. Its emoji also stands in when somebody empties that field.
 */
const NEW_TAG = { label: '', emoji: '🏷', hue: '#8AA0B6' };

/** The tags that this platform made for itself, and the form for one more. */
export function CustomTagsEditor({ tags, onChanged }: { tags: RoleTagRow[]; onChanged: () => Promise<unknown> }) {
  const [draft, setDraft] = useState(NEW_TAG);
  const { busy, error, setError, run } = useAction();
  // The button counts this trimmed label, so "  a  " is one character and too short, while "ab" is
  // enough.
  const label = draft.label.trim();

  // Turns the draft into a tag and saves it. The slug is the tag's key: the list above is keyed by
  // it and remove asks for it.
  async function add() {
    const slug = customTagSlug(draft.label);
    // The button has checked the length of the label, but this checks the slug made from it, which
    // need not be as long. Returning here sends nothing and keeps the draft.
    if (slug.length < 2) return setError('Give the tag a name (letters/numbers).');
    // An emoji field with only spaces is trimmed to nothing and so gets the default.
    const tag = { slug, label, emoji: draft.emoji.trim() || NEW_TAG.emoji, hue: draft.hue };
    // The parent's reading is part of the action, so the form is busy until the new list has been
    // asked for and answered, not just until the tag is stored.
    const isAdded = await run('add', () => adminUpsertTagDef(tag).then(onChanged), 'Could not add tag');
    // The label and emoji start afresh, but the chosen colour stays for the next tag. After a
    // failure the whole draft stays.
    if (isAdded) setDraft({ ...NEW_TAG, hue: draft.hue });
  }

  // Asks first, since players who have the tag are not changed by this; a refusal ends it before
  // the backend is called.
  async function remove(slug: string) {
    const question = `Delete the custom tag “${slug}”? Players already tagged keep it until you remove it from them.`;
    if (!window.confirm(question)) return;
    // The name 'delete' differs from 'add' so that the form's fields, which lock only for 'add',
    // stay open, and the submit button doesn't show its waiting sign.
    await run('delete', () => adminDeleteTagDef(slug).then(onChanged), 'Could not delete tag');
  }

  return (
    <form
      className="bx-stack bx-stack--tight"
      style={panelStyle}
      onSubmit={(event) => {
        event.preventDefault();
        void add();
      }}
    >
      <h4 style={subheadStyle}>Custom tags</h4>
      <p style={hintTextStyle}>
        Make your own flair badge: the <strong>Label</strong> is the text it shows, the <strong>Emoji</strong> is its
        icon, and the <strong>Colour</strong> tints the chip. Assign it to any player below.
      </p>
      {tags.length > 0 && (
        <div className="bx-row">
          {tags.map(({ slug }) => (
            <span key={slug} style={{ display: 'inline-flex', alignItems: 'center' }}>
              <RoleTags tags={[slug]} />
              <Button
                type="button"
                size="sm"
                variant="ghost"
                title={`Delete ${slug}`}
                aria-label={`Delete ${slug}`}
                disabled={busy !== null}
                onClick={() => void remove(slug)}
              >
                ✕
              </Button>
            </span>
          ))}
        </div>
      )}
      <div className="org-tagform">
        <SavingFields isSaving={busy === 'add'}>
          <TextField
            label="Label"
            placeholder="Sponsor"
            value={draft.label}
            onChange={(event) => setDraft({ ...draft, label: event.target.value })}
          />
          <TextField
            label="Emoji"
            placeholder="🏷"
            value={draft.emoji}
            onChange={(event) => setDraft({ ...draft, emoji: event.target.value })}
          />
          <ColorField label="Colour" value={draft.hue} onChange={(hue) => setDraft({ ...draft, hue })} />
        </SavingFields>
        <Button type="submit" disabled={busy !== null || label.length < 2}>
          {busy === 'add' ? '…' : 'Add tag'}
        </Button>
      </div>
      <ErrorLine>{error}</ErrorLine>
    </form>
  );
}
