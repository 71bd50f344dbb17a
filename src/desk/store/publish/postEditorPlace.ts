import { COMMUNITY_HUB_URL } from '../../../config';

/** Where an organizer corrects a board post: on the communities' site, or on the dashboard where there is no such site. */
export const postEditorPlace = (onHub: string, onDashboard: string) =>
  COMMUNITY_HUB_URL ? `on the hub${onHub}` : `on the dashboard${onDashboard}`;
