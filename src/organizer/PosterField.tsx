/*
 * Lets the user set a poster by picking an image or by typing a link, and previews the result. It
 * keeps no state: the owner holds the link and the upload, and must feed the finished upload back
 * through value.
 */
import { Button } from '../kit/controls/Button';
import { PickImageButton } from '../kit/fields/PickImageButton';
import { TextField } from '../kit/fields/TextField';
import { hintTextStyle } from '../kit/style/styleTokens';

type PosterFieldProps = {
  value: string;
  /**
   * While true, the picker and the link field are disabled and Remove is gone, so the link can't
   * be changed here during an upload.
   */
  uploading: boolean;
  /**
   * Gets the text on every keystroke, so it may be half a link.
   */
  onChange: (link: string) => void;
  onUpload: (file: File) => void;
};

export function PosterField({ value, uploading, onChange, onUpload }: PosterFieldProps) {
  // The preview is keyed by its link, so a new link mounts a new image element.
  return (
    <div>
      <span className="org-label">Event poster</span>
      <div className="bx-row" style={{ alignItems: 'flex-start', gap: 'var(--space-3)' }}>
        {value && <img key={value} className="org-poster" src={value} alt="The poster" />}
        <div className="bx-stack bx-stack--tight" style={{ flex: '1 1 220px' }}>
          <div className="bx-row">
            <PickImageButton disabled={uploading} onPick={onUpload}>
              {uploading ? 'Uploading…' : value ? 'Change photo' : 'Upload photo'}
            </PickImageButton>
            {value && !uploading && (
              <Button type="button" variant="ghost" size="sm" onClick={() => onChange('')}>
                Remove
              </Button>
            )}
          </div>
          <p style={hintTextStyle}>JPG / PNG / WebP, up to 5MB — or paste a link instead:</p>
          <TextField
            mono
            aria-label="Poster link"
            placeholder="https://example.com/poster.jpg"
            value={value}
            disabled={uploading}
            onChange={(event) => onChange(event.target.value)}
          />
        </div>
      </div>
    </div>
  );
}
