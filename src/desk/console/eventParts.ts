/** The screens of team events: a desk that runs none of them starts without them. */
export const loadTeamWorkspace = () => import('./TeamWorkspace');
export const loadSeasonPoints = () => import('../../organizer/admin/SeasonPointsPanel');
