/*
 * Loads a receipt image for one team and shows it in a dialog, with a loading text before and an
 * error text if that fails. The loaded address is an object URL, which holds memory until it is
 * revoked, so the effect owns it and gives it back.
 */
import { useEffect, useState } from 'react';
import { fetchReceiptImage } from '../../../backend/client/uploads';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { errorTextStyle } from '../../../kit/style/styleTokens';
import { errorMessage } from '../../../shared/errorMessage';

type ReceiptDialogProps = { postId: string; team: string; receiptKey: string; onClose: () => void };

/** A payment screenshot. It stays a picture: whatever was uploaded never opens as a page of this console. */
export function ReceiptDialog({ postId, team, receiptKey, onClose }: ReceiptDialogProps) {
  const [image, setImage] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  useEffect(() => {
    let address: string | null = null;
    let isShown = true;
    const release = () => address && URL.revokeObjectURL(address);
    // Only the last part of the key is sent: 'a/b/c.png' becomes 'c.png', and a key without a
    // slash goes as it is.
    fetchReceiptImage(postId, receiptKey.split('/').at(-1)!).then(
      (loaded) => {
        address = loaded;
        // If the dialog closed during loading, the cleanup ran while address was still null, so
        // the late image is released here.
        if (isShown) setImage(loaded);
        else release();
      },
      (reason: unknown) => isShown && setError(errorMessage(reason) || 'Could not load the receipt'),
    );
    return () => {
      isShown = false;
      release();
    };
  }, [postId, receiptKey]);
  return (
    <ModalDialog title={`Receipt · ${team}`} onClose={onClose}>
      {error ? (
        <p style={errorTextStyle}>{error}</p>
      ) : image ? (
        <img
          src={image}
          alt={`Payment receipt of ${team}`}
          style={{ display: 'block', maxWidth: '100%', margin: '0 auto' }}
        />
      ) : (
        <p className="bx-hint">Loading the receipt…</p>
      )}
    </ModalDialog>
  );
}
