/*
 * Takes an image as a typed link or as an upload, with a small preview. The link belongs to the
 * caller: typing, a finished upload and Remove all go through onChange, and only progress and
 * error are held here.
 */
import { useState } from 'react';
import { Button } from '../controls/Button';
import { errorTextStyle } from '../style/styleTokens';
import { UPLOAD_IMAGE_TYPES } from './imageTypes';
import { PickImageButton } from './PickImageButton';
import { TextField } from './TextField';

type ImageUrlFieldProps = {
  label?: string;
  /** The link of the image; empty for none. */
  value?: string;
  /** Gets every new link: typed, uploaded, or empty after "Remove". */
  onChange: (link: string) => void;
  /** Stores the file and answers with its link. */
  uploadImage: (file: File, folder: string) => Promise<string>;
  /** A form that is saved now would go without the image. */
  onUploading?: (isUploading: boolean) => void;
  folder?: string;
  placeholder?: string;
};

export function ImageUrlField({
  label,
  value = '',
  onChange,
  uploadImage,
  onUploading,
  folder = 'sponsors',
  placeholder = 'https://example.com/logo.png',
}: ImageUrlFieldProps) {
  const [uploading, setUploading] = useState(false);
  const [error, setError] = useState<string | null>(null);

  const upload = async (file: File) => {
    // The picker's accept list is merely a hint to the browser, so the type is checked again. An
    // image/svg+xml file ends here: nothing is sent, and the link stays.
    if (!UPLOAD_IMAGE_TYPES.includes(file.type)) {
      setError('Choose a JPEG, PNG, WebP or GIF image.');
      return;
    }
    setUploading(true);
    // Paired with the false in the finally block, which runs after a failure too; otherwise a form
    // waiting for the upload would stay blocked.
    onUploading?.(true);
    setError(null);
    try {
      onChange(await uploadImage(file, folder));
    } catch (reason) {
      // A rejection may carry anything, and only an Error surely has a message to show. The old
      // link is kept.
      setError(reason instanceof Error ? reason.message : 'Upload failed');
    } finally {
      setUploading(false);
      onUploading?.(false);
    }
  };

  // The key on the preview gives every link a new img element, so the previous picture does not
  // linger while the next one loads.
  return (
    <div className="bx-stack bx-stack--tight">
      <TextField
        label={label}
        mono
        placeholder={placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <div className="bx-row">
        {value && (
          <img
            key={value}
            src={value}
            alt=""
            style={{ maxWidth: 110, height: 28, borderRadius: 'var(--radius-xs)', objectFit: 'contain' }}
          />
        )}
        <PickImageButton disabled={uploading} onPick={(file) => void upload(file)}>
          {uploading ? 'Uploading…' : value ? 'Replace' : 'Upload'}
        </PickImageButton>
        {value && !uploading && (
          <Button type="button" variant="ghost" size="sm" onClick={() => onChange('')}>
            Remove
          </Button>
        )}
      </div>
      {error && (
        <p role="alert" style={errorTextStyle}>
          {error}
        </p>
      )}
    </div>
  );
}
