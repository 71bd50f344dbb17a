/*
 * Lets an admin override the community that a team plays for, or hand the choice back to the
 * server. Typed text goes through useTypedSearch to findCommunities, and a click on a hit, or on
 * “None — automatic”, runs set, which sends a slug or null. The answer then passes through
 * refusalOf: a text stays in the dialog as an error, while null leads to savedText and onSaved.
 * Saving does not call onClose, so what happens to the dialog afterwards is up to the parent's
 * onSaved.
 */
import { useState } from 'react';
import { isRow, textOf } from '../../../backend/client/request';
import { findCommunities, type FoundCommunity } from '../../../backend/communities/organizations';
import { parsePlaysFor } from '../../../backend/teams/teamRegistrations';
import { setTeamPlaysFor, type TopTeamsRpcResult } from '../../../backend/teams/topTeams';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { TextField } from '../../../kit/fields/TextField';
import { useTypedSearch } from '../../../kit/hooks/useTypedSearch';
import { errorTextStyle, pickRowStyle } from '../../../kit/style/styleTokens';
import { withBlanks } from '../../store/publish/officialTeams';
import { playsForLine, type KnownTeam } from './playsFor';
import { PlaysForBadge } from './PlaysForBadge';

/**
 * Further hits are cut without a word, so a community in seventh place shows up only once more
 * letters are typed.
 */
const MOST = 6;

type PlaysForDialogProps = { team: KnownTeam; onClose: () => void; onSaved: (text: string) => void };

/** Sets the community that a team plays for, where the server's own rule gets it wrong. */
export function PlaysForDialog({ team, onClose, onSaved }: PlaysForDialogProps) {
  const [query, setQuery] = useState('');
  const { found } = useTypedSearch(query.trim(), findCommunities);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  // A null community means “no choice of ours”: the slug is sent as null and the server's
  // automatic rule applies again. The busy flag is released in finally, so the buttons come back
  // even when the call rejects.
  async function set(community: FoundCommunity | null) {
    setBusy(true);
    setError(null);
    const answer = await setTeamPlaysFor(team.id, community?.slug ?? null).finally(() => setBusy(false));
    const refusal = refusalOf(answer, community);
    if (refusal) setError(refusal);
    else onSaved(savedText(team, community, answer));
  }

  return (
    <ModalDialog title={`Plays for — ${team.name}`} width={480} onClose={onClose}>
      <div className="bx-stack">
        <p className="bx-hint">
          Now: {team.playsFor ? playsForLine(team.playsFor) : 'no community'}. Admins only — shown beside the team's
          logo; it never changes points.
        </p>
        <TextField
          label="Find a community"
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened to be typed into
          autoFocus
          autoComplete="off"
          maxLength={60}
          placeholder="2+ letters"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        {found?.slice(0, MOST).map((hit) => (
          <button key={hit.slug} type="button" disabled={busy} style={pickRowStyle} onClick={() => void set(hit)}>
            <PlaysForBadge p={hit} size={28} />
            <span style={{ minWidth: 0, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }}>
              {hit.name}
            </span>
          </button>
        ))}
        {error && <p style={errorTextStyle}>{error}</p>}
        <div className="bx-row bx-row--end">
          <Button variant="secondary" disabled={busy} onClick={() => void set(null)}>
            None — automatic
          </Button>
          <Button variant="ghost" disabled={busy} onClick={onClose}>
            Close
          </Button>
        </div>
        <p className="bx-hint">
          Automatic: an official team plays for its community; any other team for the one community all its players are
          members of (3 or more).
        </p>
      </div>
    </ModalDialog>
  );
}

const REFUSALS: Record<string, string> = {
  org_not_found: 'No community with that name.',
  org_not_verified: 'Only a verified community can be picked.',
  team_retired: 'That team was disbanded.',
};

/**
 * Null stands both for an answer that is not ok and for an ok answer without a readable community,
 * so callers have to look at the kind first.
 */
const playsForOf = (answer: TopTeamsRpcResult) =>
  answer.kind === 'ok' && isRow(answer.data) ? parsePlaysFor(answer.data.plays_for) : null;

/**
 * Null means that the change was saved; any text is shown as the error. For an unknown status the
 * community in the reply is compared with the wanted one: if “owls” was picked and the reply
 * carries the slug “owls”, it counts as saved. After a reset, null against null counts as well.
 */
function refusalOf(answer: TopTeamsRpcResult, community: FoundCommunity | null): string | null {
  if (answer.kind === 'unavailable') return 'Not available on this server yet.';
  if (answer.kind === 'refused') {
    return /^not authorized$/i.test(answer.message) ? 'Only an admin can set this.' : answer.message;
  }
  if (answer.kind === 'error') return `Not saved (${answer.message}) — try again.`;
  const status = textOf(isRow(answer.data) ? answer.data.status : null) ?? '';
  // The own-property check keeps a status that happens to match an inherited name, such as
  // “toString”, from returning a function instead of a text.
  if (Object.hasOwn(REFUSALS, status)) return REFUSALS[status]!;
  // A word that a newer server says: what holds now tells whether it was done.
  const isDone = status === 'ok' || (playsForOf(answer)?.slug ?? null) === (community?.slug ?? null);
  return isDone ? null : `Not saved (${withBlanks(status)}) — try again.`;
}

/**
 * After a reset the reply may still name a community, the one that the automatic rule found, so
 * the text tells it rather than claiming there is none.
 */
function savedText({ name }: KnownTeam, community: FoundCommunity | null, answer: TopTeamsRpcResult): string {
  const now = playsForOf(answer)?.name;
  if (community) return `${name} plays for ${community.name} ✓`;
  return now ? `${name}: automatic again — plays for ${now}.` : `${name}: automatic again — no community.`;
}
