/*
 * Lets an administrator search player accounts and change or delete what is found, with the editor
 * for custom tags above the search. Two sources feed it: the custom tags, read through useRead,
 * and the matches that useTypedSearch keeps for the typed text. The tags go both to the editor
 * and, as slugs, to each found row. Rows report a change or a deletion back, and the card applies
 * it to the matches it already holds, so no second search is needed.
 */
import { useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { adminSearchPlayerAccounts, type AdminPlayerAccount } from '../../backend/communities/administration';
import { listTagDefs } from '../../backend/communities/listTagDefs';
import { TextField } from '../../kit/fields/TextField';
import { useRead } from '../../kit/hooks/useRead';
import { useTypedSearch } from '../../kit/hooks/useTypedSearch';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { setCustomRoleTags } from '../../kit/people/roleTagInfo';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { AdminPlayerRow } from './AdminPlayerRow';
import { CustomTagsEditor } from './CustomTagsEditor';

/**
 * Besides returning the tags for this card, it hands them to setCustomRoleTags, so a reload after
 * an edit also renews what is registered there. It stands outside the component to stay the same
 * function from render to render.
 */
async function readCustomTags() {
  const tags = await listTagDefs();
  setCustomRoleTags(tags);
  return tags;
}

/** Players are looked for one by one: there may be thousands. */
export function AdminPlayersCard() {
  const customTags = useRead(readCustomTags);
  const [query, setQuery] = useState('');
  const text = query.trim();
  // The search gets the trimmed text, so spaces around a name make no difference. Until there is
  // an answer, found is undefined and the list counts as empty.
  const { found: results = [], error, isSearching, setFound } = useTypedSearch(text, adminSearchPlayerAccounts);

  // Merges the patch into the one account with this id and leaves the others as they are. It works
  // on the list as it is at that moment, so changes from two rows don't overwrite each other.
  const change = (userId: string, patch: Partial<AdminPlayerAccount>) =>
    setFound((now) => now.map((account) => (account.userId === userId ? { ...account, ...patch } : account)));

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
          onChange={(event) => setQuery(event.target.value)}
        />
        {error !== null && <ErrorLine>{refusalText(error, 'Search failed')}</ErrorLine>}
        {text.length < 2 ? (
          <p style={hintTextStyle}>Type at least 2 characters to search.</p>
        ) : isSearching ? (
          <p style={hintTextStyle}>Searching…</p>
        ) : (
          results.length === 0 && error === null && <p style={hintTextStyle}>No players match “{text}”.</p>
        )}
        {results.length > 0 && (
          <ul className="org-list">
            {results.map((account) => (
              <AdminPlayerRow
                key={account.userId}
                account={account}
                customSlugs={(customTags.data ?? []).map(({ slug }) => slug)}
                onChange={(patch) => change(account.userId, patch)}
                onDeleted={() => setFound((now) => now.filter(({ userId }) => userId !== account.userId))}
              />
            ))}
          </ul>
        )}
      </div>
    </Card>
  );
}
