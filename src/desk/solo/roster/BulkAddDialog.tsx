/*
 * Turns pasted text into roster entries in two steps: match() builds a preview that pairs the
 * lines with accounts, and add() hands the readable rows to the parent. The text is also kept
 * outside the component under the event's id, so a later mount can take it up again. Any edit
 * drops the preview, so the rows that are added come from the text as it stands. While either step
 * runs, `busy` disables the field and the buttons.
 */
import { useId, useState } from 'react';
import { resolvePlayerAccounts, type ResolvedAccount } from '../../../backend/players/playerAccounts';
import { Button } from '../../../kit/controls/Button';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';
import { Badge } from '../../../kit/layout/Badge';
import { AuraAvatar } from '../../../kit/people/AuraAvatar';
import { GOLD_AURA, auraPalette } from '../../../kit/people/auraPalette';
import {
  buttonRowStyle,
  errorTextStyle,
  hintTextStyle,
  noticeBoxStyle,
  textInputStyle,
} from '../../../kit/style/styleTokens';
import { inTime } from '../../../shared/inTime';
import { formatPlayerCount } from '../../../shared/texts';
import type { NewEntry } from '../../store/actions/eventOperations';
import { useInViewWhenOpen } from '../../views/useInViewWhenOpen';
import { keepPastedText, readPastedText } from './pastedText';
import { countRepeats, meansAccount, readPastedList, type PastedItem } from './typedNames';

const EXAMPLE = '@storm_ana\nBen Okafor\n@lea.spins\nMarisol Vega';
const ADD_FAILED_TEXT = 'Adding didn’t work. The list is still here — try again.';

/**
 * `account` is null for a local player and for an unreadable line alike; the empty `name` tells
 * the second from the first.
 */
type PreviewRow = PastedItem & { account: ResolvedAccount | null };

type BulkAddDialogProps = {
  eventId: string;
  /** A guest's list is made of plain names. */
  findsAccounts: boolean;
  /** Answers how many were added. */
  onRegisterBatch: (rows: NewEntry[]) => Promise<number>;
};

/** A list from a message or a sheet becomes entries. */
export function BulkAddDialog({ eventId, findsAccounts, onRegisterBatch }: BulkAddDialogProps) {
  const [text, setText] = useState(() => readPastedText(eventId));
  // 'again' means that kept text opened the dialog by itself. It counts as open just like true,
  // but the text field then doesn't take the focus from elsewhere on the page.
  const [isOpen, setIsOpen] = useState<boolean | 'again'>(text !== '' && 'again');
  const [preview, setPreview] = useState<PreviewRow[] | null>(null);
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  const headingId = useId();
  const box = useInViewWhenOpen<HTMLElement>(preview !== null);
  useAskBeforeLeaving(text.trim() !== '');

  if (!isOpen) {
    return (
      <Button type="button" variant="secondary" size="sm" onClick={() => setIsOpen(true)}>
        ＋ Bulk add — paste a list
      </Button>
    );
  }

  // Unreadable lines stay visible in the preview but are neither counted on the button nor added.
  const readable = (preview ?? []).filter(({ name }) => name);
  const linked = readable.filter(({ account }) => account).length;
  // Counting from the text is right here because it can't have changed since the preview was made.
  const repeats = preview ? countRepeats(text) : 0;

  function forgetPreview() {
    setPreview(null);
    setFailed(false);
  }

  // The text stays, both in state and in the kept copy, so opening the dialog again shows the same
  // list.
  function close() {
    forgetPreview();
    setIsOpen(false);
  }

  // Links a row only if the account has a handle and its name fits what was pasted. Everything
  // else becomes a local player, and so does the whole list when it is a guest's or the answer
  // comes too late.
  async function match() {
    setBusy(true);
    const items = readPastedList(text);
    const inputs = items.filter(({ name }) => name).map(({ input }) => input);
    const accounts = findsAccounts ? await inTime(resolvePlayerAccounts(inputs), []) : [];
    const meant = accounts.filter(({ input, handle, displayName }) => handle && meansAccount(input, displayName));
    const byInput = new Map(meant.map((account) => [account.input, account]));
    setPreview(items.map((item) => ({ ...item, account: byInput.get(item.input) ?? null })));
    setBusy(false);
  }

  // The button calls this only for a click whose `detail` is below 2: the keyboard gives 0, a
  // single click 1, and the second press of a double click 2, which is ignored.
  async function add() {
    setBusy(true);
    setFailed(false);
    // Whoever looks at another tab meanwhile finds it on the roster, not here.
    keepPastedText(eventId, '');
    try {
      // The field is emptied only after this has succeeded, so a failure leaves the list and its
      // preview in place.
      await onRegisterBatch(readable.map(newEntryOf));
      setText('');
      close();
    } catch {
      // The kept copy was emptied before the call and has to be put back. The field was disabled
      // meanwhile, so `text` is still what it shows.
      keepPastedText(eventId, text);
      setFailed(true);
    }
    // Reached after success and failure alike, since the catch ends the error here; without it the
    // controls would stay disabled after a failed try.
    setBusy(false);
  }

  return (
    <section ref={box} aria-labelledby={headingId} className="bx-roster__stack" style={noticeBoxStyle}>
      <div style={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between' }}>
        <h4 id={headingId} className="bx-roster__heading">
          Bulk add players
        </h4>
        <Button type="button" variant="ghost" size="sm" disabled={busy} onClick={close}>
          Close
        </Button>
      </div>
      <p className="bx-roster__hint">
        One player per line (or comma-separated). Use a <strong>@handle</strong> or the exact profile name to link a
        Korvanta profile — their <strong>avatar + aura come in and results count toward their career</strong>. Plain
        names add local players.
      </p>
      <textarea
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
        autoFocus={isOpen !== 'again'}
        rows={6}
        aria-labelledby={headingId}
        placeholder={EXAMPLE}
        value={text}
        disabled={busy}
        style={{ ...textInputStyle, padding: '10px 13px', lineHeight: 1.5, resize: 'vertical' }}
        onChange={(event) => {
          setText(event.target.value);
          keepPastedText(eventId, event.target.value);
          // The rows belong to the text before this change; left standing, they could be added
          // although the list now says something else.
          forgetPreview();
        }}
      />
      {preview === null ? (
        <div>
          <Button type="button" disabled={busy || !text.trim()} onClick={() => void match()}>
            {busy ? 'Matching…' : 'Preview matches'}
          </Button>
        </div>
      ) : (
        <>
          {failed && (
            <p role="alert" style={errorTextStyle}>
              {ADD_FAILED_TEXT}
            </p>
          )}
          <div style={{ ...buttonRowStyle, marginTop: 0 }}>
            {readable.length > 0 && (
              // Stands where "Preview matches" was: a double press there must not add anybody.
              // oxlint-disable-next-line jsx-a11y/no-autofocus -- takes over from the button that was just pressed
              <Button type="button" autoFocus disabled={busy} onClick={({ detail }) => detail < 2 && void add()}>
                {busy ? 'Adding…' : `Add ${formatPlayerCount(readable.length)}`}
              </Button>
            )}
            {linked > 0 && <span style={hintTextStyle}>{linked} linked to a profile</span>}
            {repeats > 0 && (
              <span style={hintTextStyle}>
                {repeats} repeated {repeats === 1 ? 'name' : 'names'} left out — two people need different names
              </span>
            )}
            <Button type="button" variant="secondary" disabled={busy} onClick={forgetPreview}>
              Re-edit
            </Button>
          </div>
          {preview.length === 0 && <p style={hintTextStyle}>Nothing to add.</p>}
          <ul
            className="bx-scroll-list bx-roster__list bx-roster__list--scroll bx-roster__list--columns"
            aria-label="Preview"
          >
            {preview.map((row, index) => (
              <BulkPreviewRow key={index} {...row} />
            ))}
          </ul>
        </>
      )}
    </section>
  );
}

function newEntryOf({ name, account }: PreviewRow): NewEntry {
  if (!account?.handle) return { displayName: name };
  const { handle, avatarUrl, auraColor, displayName } = account;
  return { displayName: displayName || name, account: { handle, avatarUrl, auraColor } };
}

/**
 * The empty name is tested first, because an unreadable line has no account either and would
 * otherwise appear as a local player without a name.
 */
function BulkPreviewRow({ line, name, account }: PreviewRow) {
  if (!name) {
    return (
      <li className="bx-roster__row bx-roster__row--short" style={{ color: 'var(--loss-300)' }}>
        Can't read line {line}
      </li>
    );
  }
  if (!account) {
    return (
      <li className="bx-roster__row bx-roster__row--short">
        <span className="bx-roster__dot" />
        <bdi className="bx-roster__name">{name}</bdi>
        <span className="bx-roster__sub" style={{ flex: 'none' }}>
          local
        </span>
      </li>
    );
  }
  // An account whose aura gives no palette falls back to gold. The colour tints the row at a tenth
  // of its strength and fills the dot that replaces a missing picture.
  const { rgb } = auraPalette(account.auraColor) ?? GOLD_AURA;
  return (
    <li className="bx-roster__row bx-roster__row--short" style={{ background: `rgba(${rgb}, 0.1)` }}>
      {account.avatarUrl ? (
        <AuraAvatar src={account.avatarUrl} aura={account.auraColor} size={24} />
      ) : (
        <span className="bx-roster__dot" style={{ background: `rgb(${rgb})` }} />
      )}
      <bdi className="bx-roster__name">{account.displayName || name}</bdi>
      <Badge tone="accent">@{account.handle}</Badge>
    </li>
  );
}
