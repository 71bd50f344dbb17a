/*
 * Gathers the exports of twelve backend modules into one plain object, so that desk code gets its
 * backend handed in as a value and a test can hand in another. The modules are spread into one
 * flat set of names: should two export the same name, the one spread later wins without an error.
 */
import * as administration from '../../../backend/communities/administration';
import * as organizations from '../../../backend/communities/organizations';
import * as seasonPoints from '../../../backend/communities/seasonPoints';
import * as boardPosts from '../../../backend/events/boardPosts';
import * as opLog from '../../../backend/events/opLog';
import * as registrations from '../../../backend/events/registrations';
import * as roundNotices from '../../../backend/events/roundNotices';
import * as tournaments from '../../../backend/events/tournaments';
import * as playerAccounts from '../../../backend/players/playerAccounts';
import * as playerAwards from '../../../backend/players/playerAwards';
import * as teamRegistrations from '../../../backend/teams/teamRegistrations';
import * as topTeams from '../../../backend/teams/topTeams';

/** Everything that a desk asks of the backend. Tests put a bad network in between. */
export const deskCloud = {
  ...administration,
  ...boardPosts,
  ...opLog,
  ...organizations,
  ...playerAccounts,
  ...playerAwards,
  ...registrations,
  ...roundNotices,
  ...seasonPoints,
  ...teamRegistrations,
  ...topTeams,
  ...tournaments,
};

/**
 * Taken from the object itself, so a new export or a changed signature in one of the modules
 * reaches whoever uses this type.
 */
export type DeskCloud = typeof deskCloud;
