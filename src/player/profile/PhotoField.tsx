/*
 * Lets a player choose, replace or remove one profile picture. A chosen file goes to uploadImage,
 * and the address that comes back is handed to the parent through onChange, so the picture shown
 * follows the parent's url. The file input and the empty frame are styled by the sheet that
 * ProfileEditor injects.
 */
import { useState } from 'react';
import { uploadImage } from '../../backend/client/uploads';
import { Button } from '../../kit/controls/Button';
import { IMAGE_ACCEPT } from '../../kit/fields/imageTypes';
import { Picture } from '../../kit/layout/Picture';
import { errorMessage } from '../../shared/errorMessage';

type PhotoFieldProps = {
  label: string;
  hint: string;
  /** On the button: "photo" or "banner". */
  noun: string;
  folder: 'avatars' | 'banners';
  url: string;
  onChange: (url: string) => void;
  /** Nothing may be saved while a picture is on its way. */
  onBusy: (isBusy: boolean) => void;
  width: number;
  height: number;
};

/** One picture of the profile: what is there, and a chooser for another. */
export function PhotoField(props: PhotoFieldProps) {
  const { label, hint, noun, folder, url, onChange, onBusy, width, height } = props;
  const [isUploading, setUploading] = useState(false);
  const [error, setError] = useState('');

  async function upload(file: File) {
    // Switches the local flag and the parent's together, once on and once off for each upload.
    // ProfileEditor counts these calls, so a missing "off" would keep its save button blocked.
    const show = (busy: boolean) => {
      setUploading(busy);
      onBusy(busy);
    };
    show(true);
    setError('');
    try {
      // The new address is handed over before the busy mark goes, so the form cannot be saved with
      // the old one in between. After a failure the old picture stays.
      onChange(await uploadImage(file, folder));
    } catch (reason) {
      setError(errorMessage(reason));
    }
    show(false);
  }

  // Equal sides make a circle, as with 52 by 52; 120 by 44 gets rounded corners.
  const frame = { width, height, borderRadius: width === height ? '50%' : 'var(--radius-md)' };
  return (
    <div className="bx-field">
      <span className="bx-field__label">{label}</span>
      <div className="bx-row">
        <Picture
          src={url}
          style={{ ...frame, objectFit: 'cover' }}
          fallback={<span className="kvt-edit__nophoto" style={frame} aria-hidden="true" />}
        />
        <label className="bx-btn bx-btn--secondary bx-btn--sm" aria-busy={isUploading}>
          {isUploading ? 'Uploading…' : `${url ? 'Change' : 'Upload'} ${noun}`}
          <input
            type="file"
            accept={IMAGE_ACCEPT}
            disabled={isUploading}
            className="kvt-edit__file"
            onChange={({ target }) => {
              // Taken before the input is cleared, since clearing empties its file list.
              const file = target.files?.[0];
              // The same file can be chosen again after a failure.
              target.value = '';
              if (file) void upload(file);
            }}
          />
        </label>
        {url && !isUploading && (
          <Button type="button" variant="ghost" size="sm" onClick={() => onChange('')}>
            Remove
          </Button>
        )}
      </div>
      {error ? (
        <span role="alert" className="bx-field__hint bx-field__hint--error">
          {error}
        </span>
      ) : (
        <span className="bx-field__hint">{hint}</span>
      )}
    </div>
  );
}
