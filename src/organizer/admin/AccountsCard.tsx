/*
 * Lists the accounts from a read that its owner holds and narrows them by a search typed here. The
 * search runs on the data already loaded and causes no new read. Each row gets the reload of the
 * same read, so a change made in a row comes back through the accounts and passes the filter
 * again.
 */
import { useState } from 'react';
import type { AdminAccountRow } from '../../backend/communities/administration';
import { TextField } from '../../kit/fields/TextField';
import type { Read } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { AccountRow, type SetOrgVerified } from './AccountRow';

type AccountsCardProps = { accounts: Read<AdminAccountRow[]>; setOrgVerified: SetOrgVerified };

/** Everybody who organizes, with their organization. */
export function AccountsCard({ accounts, setOrgVerified }: AccountsCardProps) {
  const [query, setQuery] = useState('');
  // Ignores case and treats a missing text as empty, so an account without an organization can
  // still be found by its email. With an empty query every account matches.
  const holds = (text: string | null) => (text ?? '').toLowerCase().includes(query.toLowerCase());
  // Stays undefined until there is data, which keeps the loading note apart from "No accounts
  // found." For example, the query "CLUB" finds an account whose orgName is "Chess club".
  const found = accounts.data?.filter(({ email, orgName }) => holds(email) || holds(orgName));
  // The row's key joins user and organization, so the same user can stand in the list once for
  // each organization without the keys clashing.
  return (
    <Card title="Admin · Accounts">
      <div className="bx-stack">
        <p style={hintTextStyle}>
          Everyone who signs in is a player. Use <strong>Create organizer</strong> above to make a community account
          (username + password) — that's how communities are created. This list verifies + manages them (and reset a
          community's login).
        </p>
        <TextField
          id="admin-search-accounts"
          type="search"
          label="Search"
          placeholder="email or org"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <ReadTrouble read={accounts} text="Failed to load accounts" />
        {!found && !accounts.error && <p style={hintTextStyle}>Loading accounts…</p>}
        {found?.length === 0 && <p style={hintTextStyle}>No accounts found.</p>}
        {found && found.length > 0 && (
          <ul className="org-list">
            {found.map((account) => (
              <AccountRow
                key={`${account.userId} ${account.orgId}`}
                account={account}
                setOrgVerified={setOrgVerified}
                onChanged={accounts.reload}
              />
            ))}
          </ul>
        )}
      </div>
    </Card>
  );
}
