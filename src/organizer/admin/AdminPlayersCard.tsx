import { useEffect, useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { adminSearchPlayerAccounts, type AdminPlayerAccount } from '../../backend/communities/administration';
import { listTagDefs } from '../../backend/communities/listTagDefs';
import { TextField } from '../../kit/fields/TextField';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { setCustomRoleTags } from '../../kit/people/roleTagInfo';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { AdminPlayerRow } from './AdminPlayerRow';
import { CustomTagsEditor } from './CustomTagsEditor';

const TYPING_PAUSE_MS = 300;
const SHORTEST_QUERY = 2;

async function readCustomTags() {
  const tags = await listTagDefs();
  setCustomRoleTags(tags);
  return tags;
}

/** Players are looked for one by one: there may be thousands. */
export function AdminPlayersCard() {
  const customTags = useRead(readCustomTags);
  const [query, setQuery] = useState('');
  const [results, setResults] = useState<AdminPlayerAccount[]>([]);
  const [isSearching, setSearching] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const text = query.trim();

  useEffect(() => {
    if (text.length < SHORTEST_QUERY) return;
    let isOvertaken = false;
    const timer = setTimeout(async () => {
      try {
        const found = await adminSearchPlayerAccounts(text);
        if (isOvertaken) return;
        setResults(found);
        setError(null);
      } catch (reason) {
        if (isOvertaken) return;
        setError(refusalText(reason, 'Search failed'));
      }
      setSearching(false);
    }, TYPING_PAUSE_MS);
    return () => {
      isOvertaken = true;
      clearTimeout(timer);
    };
  }, [text]);

  function search(typed: string) {
    setQuery(typed);
    if (typed.trim() === text) return;
    const isLongEnough = typed.trim().length >= SHORTEST_QUERY;
    setSearching(isLongEnough);
    if (isLongEnough) return;
    setResults([]);
    setError(null);
  }

  const change = (userId: string, patch: Partial<AdminPlayerAccount>) =>
    setResults((now) => now.map((account) => (account.userId === userId ? { ...account, ...patch } : account)));

  return (
    <Card title="Admin · Players">
      <div className="bx-stack">
        <p style={hintTextStyle}>
          Search a player by <strong>@handle, name, or email</strong> to manage them — assign flair{' '}
          <strong>tags</strong> (developer, celebrity, VIP…) or delete the profile. Players aren't loaded in bulk, so
          this stays fast past thousands of accounts.
        </p>
        <ReadTrouble read={customTags} text="Couldn't read the custom tags — check your connection." />
        <CustomTagsEditor tags={customTags.data ?? []} onChanged={customTags.reload} />
        <TextField
          type="search"
          label="Find a player"
          placeholder="handle, name or email"
          value={query}
          onChange={(event) => search(event.target.value)}
        />
        <ErrorLine>{error}</ErrorLine>
        {text.length < SHORTEST_QUERY ? (
          <p style={hintTextStyle}>Type at least 2 characters to search.</p>
        ) : isSearching ? (
          <p style={hintTextStyle}>Searching…</p>
        ) : (
          results.length === 0 && !error && <p style={hintTextStyle}>No players match “{text}”.</p>
        )}
        {results.length > 0 && (
          <ul className="org-list">
            {results.map((account) => (
              <AdminPlayerRow
                key={account.userId}
                account={account}
                customSlugs={(customTags.data ?? []).map(({ slug }) => slug)}
                onChange={(patch) => change(account.userId, patch)}
                onDeleted={() => setResults((now) => now.filter(({ userId }) => userId !== account.userId))}
              />
            ))}
          </ul>
        )}
      </div>
    </Card>
  );
}
