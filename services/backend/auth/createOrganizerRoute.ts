/*
 * Checks the name, password and organization that an administrator typed and has the database
 * create the organizer in one call. The username becomes an address under the login domain, which
 * ordinary sign-up refuses, so the two kinds of account cannot collide.
 */
import { ApiError } from '../http/ApiError';
import { readJson } from '../http/readBody';
import type { Database } from '../openDatabase';
import { runAs, type Caller } from '../rest/runAs';
import { quoteText } from '../rest/sqlText';

/** An administrator makes an account for an organizer, who has no email address here and signs in by username. */
export function createOrganizerRoute(database: Database, loginDomain: string) {
  return async (request: Request, _url: URL, path: string, caller: Caller): Promise<Response> => {
    if (path !== 'admin-create-org' || request.method !== 'POST') {
      throw new ApiError(404, 'not_found', 'This server has no such function.');
    }
    const body = await readJson(request);
    // Only the names are trimmed: spaces around a password belong to it.
    const [username, orgName] = [text(body.username).trim().toLowerCase(), text(body.orgName).trim()];
    if (!/^[a-z0-9_]{3,20}$/.test(username)) throw refused('A username has 3 to 20 letters, digits or "_".');
    if (text(body.password).length < 6) throw refused('The password needs at least 6 characters.');
    if (!orgName) throw refused('The organization needs a name.');
    // runAs takes finished SQL text, so each value is quoted first. Their order is that of the
    // procedure's arguments.
    const values = [`${username}@${loginDomain}`, text(body.password), orgName].map(quoteText);
    await runAs(database, caller, `select app.create_organizer(${values.join(', ')})`);
    return Response.json({ username, orgName });
  };
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');
const refused = (message: string) => new ApiError(400, 'refused', message);
