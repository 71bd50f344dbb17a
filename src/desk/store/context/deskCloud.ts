import * as administration from '../../../backend/administration';
import * as boardPosts from '../../../backend/boardPosts';
import * as opLog from '../../../backend/opLog';
import * as organizations from '../../../backend/organizations';
import * as playerAccounts from '../../../backend/playerAccounts';
import * as playerAwards from '../../../backend/playerAwards';
import * as registrations from '../../../backend/registrations';
import * as roundNotices from '../../../backend/roundNotices';
import * as seasonPoints from '../../../backend/seasonPoints';
import * as teamRegistrations from '../../../backend/teamRegistrations';
import * as topTeams from '../../../backend/topTeams';
import * as tournaments from '../../../backend/tournaments';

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

export type DeskCloud = typeof deskCloud;
