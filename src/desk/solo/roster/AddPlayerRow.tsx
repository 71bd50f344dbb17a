/*
 * Renders the field for the next player, together with the lists of people the typed name may
 * mean. Typing starts a delayed search whose answer fills the lists. Submitting goes through
 * add(), which reports a check-in code, an account or a new local player to the parent. The typed
 * text, the deck count and the answers live here and are cleared together once a player is handed
 * over. The row changes no roster itself; it only reports through its callbacks.
 */
import { useEffect, useRef, useState, type ReactNode } from 'react';
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import { readRoster } from '../../../engine/roster/readRoster';
import { Button } from '../../../kit/controls/Button';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { AuraAvatar } from '../../../kit/people/AuraAvatar';
import { inTime } from '../../../shared/inTime';
import { formatPoints } from '../../../shared/texts';
import type { TournamentSession } from '../../store/deskStore';
import { takeFocus } from './takeFocus';
import { cleanName, holdsName, isAccountLookup, isCheckinCode, isNamed, mayMean } from './typedNames';

const SEARCH_WAIT_MS = 250;
/** How long Enter waits for the accounts of that name: who is known must not become a stranger. */
const ENTER_PATIENCE_MS = 2000;
/** One letter matches half the hall: more would only push the page down. */
const MAX_LISTED_MATCHES = 12;
const SEVERAL_MATCH = 'Several accounts match that name — pick the right one below so the wrong person isn’t added.';

/**
 * Taken from what searchOrg resolves to, so the type follows that function.
 */
type OrgPlayer = Awaited<ReturnType<TournamentSession['searchOrg']>>[number];
/**
 * `text` is the name the two lists were found for. Comparing it with the current name tells
 * whether they are still up to date.
 */
type Matches = { text: string; org: OrgPlayer[]; accounts: AccountSummary[] };
const NO_MATCHES: Matches = { text: '', org: [], accounts: [] };

type AddPlayerRowProps = {
  /** Changes when the next name can be typed without reaching for the mouse; 0 leaves the focus where it is. */
  turn: number;
  session: TournamentSession;
  /** Who pre-registered: they are found without network, too. */
  expected: readonly AccountSummary[];
  /** How many entries of the account play already. */
  entryCountOf: (handle: string) => number;
  /**
   * The count is the number of decks, and each deck plays as an entry of its own.
   */
  onWalkIn: (name: string, entryCount: 1 | 2) => void;
  onAccount: (account: AccountSummary, entryCount: 1 | 2) => void;
  /** False when the organizer thought better of it. */
  onLink: (player: OrgPlayer, count: 1 | 2) => boolean;
  onCode: (code: string) => void;
  onScan: () => void;
  /** Says that somebody is being looked up; the answer tells whether nobody else was asked for since. */
  onLookUp: (text: string) => () => boolean;
  onStatus: (text: string) => void;
  /** Stands between the field and what matches it. */
  children: ReactNode;
};

/** Where the next player is typed. It keeps what is typed to itself, so that a key costs no more than this row. */
export function AddPlayerRow(props: AddPlayerRowProps) {
  const { turn, session, expected, entryCountOf, onWalkIn, onAccount, onLink, onCode, onScan, onLookUp } = props;
  const { onStatus, children } = props;
  const { tournament, cloudEnabled, searchOrg, searchAccounts } = session;
  const [typed, setTyped] = useState('');
  const [deckCount, setDeckCount] = useState<1 | 2>(1);
  const [matches, setMatches] = useState(NO_MATCHES);
  const name = cleanName(typed);
  const field = useRef<HTMLInputElement>(null);

  useEffect(() => {
    if (turn > 0) takeFocus(field.current);
  }, [turn]);

  // Stands in for the account search where that fails or takes too long, so that a pre-registered
  // player is still recognised.
  const findExpected = () => expected.filter((player) => isNamed(name, player));

  // Each new name restarts the wait, so a search goes out only after 250 ms without a change. A
  // request already under way can't be called back by clearing the timer; `isWanted` makes its
  // late answer count for nothing, or it would overwrite the lists of a newer name.
  useEffect(() => {
    if (!cloudEnabled || !name) return;
    let isWanted = true;
    const timer = setTimeout(() => {
      // Each search catches its own failure. With one shared catch, a failed org search would also
      // throw away the accounts that were found.
      void Promise.all([searchOrg(name).catch(() => []), searchAccounts(name).catch(findExpected)]).then(
        ([org, accounts]) => isWanted && setMatches({ text: name, org, accounts }),
      );
    }, SEARCH_WAIT_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
    // The session's functions stay the same for as long as its event is open.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [name, cloudEnabled]);

  const known = new Set(tournament.players.map(({ id }) => id));
  // An emptied field hides both lists at once, although `matches` may still hold the last answer.
  // Players already in the tournament are not offered for linking again.
  const org = name ? matches.org.filter(({ id }) => !known.has(id)) : [];
  // Two entries are the most an account can have here: with one it is still offered, for its
  // second deck, and with two it disappears from the list.
  const mayJoin = ({ handle }: AccountSummary) => entryCountOf(handle) < 2;
  const accounts = name ? matches.accounts.filter(mayJoin) : [];
  // The lists stay until the next answer, so that they don't flicker; the button goes by what is typed now.
  const found = matches.text === name ? accounts.filter((account) => mayMean(name, account)) : [];

  const lowerName = name.toLowerCase();
  const onRoster = name
    ? readRoster(tournament).entries.filter(({ displayName }) => displayName.toLowerCase().includes(lowerName))
    : [];
  // The list shows every name that contains the typed text, while the warning needs the whole
  // name, ignoring case. Typing “ana” lists both “Ana” and “Diana”, but only “Ana” raises the
  // warning.
  const isTaken = onRoster.some(({ displayName }) => displayName.toLowerCase() === lowerName);

  // The deck count goes back to 1 as well, or two decks picked for one player would carry over to
  // the next.
  function clear() {
    setTyped('');
    setDeckCount(1);
    setMatches(NO_MATCHES);
  }

  // Clearing first loses nothing: `deckCount` keeps the value of this render, so a choice of two
  // decks still reaches the parent.
  function open(account: AccountSummary) {
    clear();
    onAccount(account, deckCount);
  }

  // Decides what submitting means, in a fixed order: a check-in code, then an account, then a new
  // local player. Lists that already belong to the typed name are used as they are; an explicit
  // account look-up asks again each time. With `cloudEnabled` false, neither the code branch nor
  // the look-up runs.
  async function add() {
    if (!holdsName(name)) return;
    if (cloudEnabled && isCheckinCode(name)) {
      clear();
      return onCode(name);
    }
    let known = found;
    const isLookup = isAccountLookup(name);
    if (cloudEnabled && (isLookup || matches.text !== name)) {
      const isNewest = onLookUp(`Looking up ${name}…`);
      // An ordinary name waits 2000 ms at most and then goes by the expected players, so a slow
      // network doesn't hold up the desk. An explicit look-up passes no limit of its own.
      const answer = await inTime(searchAccounts(name), findExpected(), isLookup ? undefined : ENTER_PATIENCE_MS);
      // When somebody else was asked for meanwhile, the status line belongs to that request, so
      // this one leaves without clearing it.
      if (!isNewest()) return;
      onStatus('');
      // `typed` is the text as it stood at the moment of submitting, while the ref reads what the
      // field holds now. After an edit, the answer would add a person who is no longer meant.
      if (field.current?.value !== typed) return;
      // An explicit look-up takes the first account of the answer without asking how many entries
      // it has. A plain name keeps every account that may still join and may be meant, so more
      // than one can remain.
      known = isLookup ? answer.slice(0, 1) : answer.filter((account) => mayJoin(account) && mayMean(name, account));
      // Keeping the answer lets the list below offer the accounts when several match, and the next
      // submit of the same name needs no new request. The org players of the last search stay.
      if (!isLookup) setMatches((last) => ({ ...last, text: name, accounts: answer }));
    }
    if (known.length > 1) return onStatus(SEVERAL_MATCH);
    if (known[0]) return open(known[0]);
    openWalkIn();
  }

  // Also serves the button for somebody else, which skips the accounts found for that name.
  function openWalkIn() {
    clear();
    onWalkIn(name, deckCount);
  }

  const decksText = deckCount === 2 ? ' · 2 decks' : '';
  // The label goes by the accounts known so far. Before an answer has come it offers a new player,
  // although add() may still find an account and open that instead.
  const addLabel =
    found.length > 1
      ? 'Pick an account below'
      : found[0]
        ? `Add ${found[0].displayName} · @${found[0].handle}${decksText}`
        : `Add new${decksText}`;

  return (
    <>
      <form
        className="bx-roster__add"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void add();
        }}
      >
        <TextField
          ref={field}
          id="roster-player-name"
          label="Player name"
          placeholder="Name, @handle, or check-in code (KVT-…)"
          autoComplete="off"
          spellCheck={false}
          enterKeyHint="done"
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <fieldset className="bx-roster__decks">
          <legend className="bx-field__label" style={{ marginBottom: 6, padding: 0 }}>
            Decks
          </legend>
          <div>
            {([1, 2] as const).map((count) => (
              <button
                key={count}
                type="button"
                aria-pressed={deckCount === count}
                title={count === 1 ? 'One deck' : 'Two decks — main + second (two entries)'}
                onClick={() => setDeckCount(count)}
              >
                {count}
              </button>
            ))}
          </div>
        </fieldset>
        <Button
          type="submit"
          disabled={!holdsName(name)}
          title={found.length > 1 ? 'Several accounts match — pick one from the list below' : undefined}
        >
          {addLabel}
        </Button>
        {cloudEnabled && (
          <Button type="button" variant="secondary" title="Scan a player's check-in QR (KVT-…)" onClick={onScan}>
            📷 Scan check-in
          </Button>
        )}
      </form>
      {children}

      {onRoster.length > 0 && (
        <div>
          <p className="bx-roster__heading">Possible matches on this roster:</p>
          <div style={{ display: 'flex', flexWrap: 'wrap', gap: 6, marginTop: 6 }}>
            {onRoster.slice(0, MAX_LISTED_MATCHES).map(({ id, displayName }) => (
              <Badge key={id} style={{ maxWidth: '100%', overflow: 'hidden', textTransform: 'none' }}>
                {displayName}
              </Badge>
            ))}
            {onRoster.length > MAX_LISTED_MATCHES && <span>+{onRoster.length - MAX_LISTED_MATCHES} more</span>}
          </div>
          {isTaken && (
            <p style={{ marginTop: 6, color: 'var(--draw)', fontSize: 'var(--text-sm)' }}>
              A player named “{name}” already exists. Adding creates a separate record — pick the existing one to keep
              their points history.
            </p>
          )}
        </div>
      )}
      {accounts.length > 0 && (
        <div>
          <p className="bx-roster__heading">Verified Korvanta players — adds their avatar + custom aura:</p>
          <ul className="bx-roster__list">
            {accounts.map((account) => (
              <li key={account.handle} className="bx-roster__row">
                <AuraAvatar
                  src={account.avatarUrl}
                  name={account.displayName}
                  aura={account.auraColor ?? 'gold'}
                  size={32}
                />
                <div className="bx-roster__who">
                  <span className="bx-roster__name">{account.displayName}</span>
                  <span className="bx-roster__sub">@{account.handle}</span>
                </div>
                <Badge tone="info">Verified</Badge>
                <Button
                  type="button"
                  variant="secondary"
                  size="sm"
                  aria-label={`Add ${account.displayName} @${account.handle}`}
                  onClick={() => open(account)}
                >
                  Add
                </Button>
              </li>
            ))}
          </ul>
          {found.length > 0 && (
            <Button type="button" variant="ghost" size="sm" style={{ marginLeft: -13 }} onClick={openWalkIn}>
              Somebody else — add “{name}” as new
            </Button>
          )}
        </div>
      )}
      {org.length > 0 && (
        <div>
          <p className="bx-roster__heading">Existing players in your org — link to keep their points history:</p>
          <ul className="bx-roster__list">
            {org.map((player) => (
              <li key={player.id} className="bx-roster__row">
                <div className="bx-roster__who">
                  <span className="bx-roster__name">
                    {player.name} · {formatPoints(player.points)}
                  </span>
                </div>
                <Button
                  type="button"
                  variant="secondary"
                  size="sm"
                  aria-label={`Link ${player.name}`}
                  onClick={() => onLink(player, deckCount) && clear()}
                >
                  Link
                </Button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </>
  );
}
