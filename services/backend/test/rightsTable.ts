/** Who may do what: one line for each procedure, and one for each table that requests may touch directly. */

export const CALLERS = [
  'visitor',
  'player',
  'organizer of another community',
  'organizer',
  'verified organizer',
  'administrator',
] as const;

/**
 * refused: "not signed in" or no right. empty: answered, but with nothing. done: let through; what a procedure then
 * refuses for other reasons is tested with the procedure.
 */
type Right = 'refused' | 'empty' | 'done';
/**
 * One entry for each of CALLERS, in the same order: position 0 is the visitor, 5 the
 * administrator. The type checks the length but not the order, so a caller that is added or moved
 * in CALLERS needs this tuple and each row of rights changed with it. For instance, 'refused' in
 * the first three positions and 'done' after them means that a visitor, a player and the organizer
 * of another community are stopped.
 */
type Rights = [Right, Right, Right, Right, Right, Right];

/**
 * Refuses the administrator as well. For procedures about a team this says nothing of its captain,
 * who is none of the callers.
 */
const NOBODY: Rights = ['refused', 'refused', 'refused', 'refused', 'refused', 'refused'];
/**
 * The only one of these constants that lets a visitor in.
 */
const EVERYBODY: Rights = ['done', 'done', 'done', 'done', 'done', 'done'];
/**
 * Asks for an account and nothing more. 'done' does not mean that something was changed:
 * delete_deck, for example, gets an id that no deck has and is still let through.
 */
const SIGNED_IN: Rights = ['refused', 'done', 'done', 'done', 'done', 'done'];
/**
 * Position 2 carries the point of this row: the organizer of another community is refused, so
 * being an organizer is not enough. Positions 3 and 4 pass because each of the two is asked about
 * a community of their own.
 */
const STAFF: Rights = ['refused', 'refused', 'refused', 'done', 'done', 'done'];
/**
 * Differs from STAFF in position 2 alone: being an organizer anywhere is enough. It is used for
 * searches and a look at a player's loadout, whose arguments name no event or community.
 */
const ORGANIZERS: Rights = ['refused', 'refused', 'done', 'done', 'done', 'done'];
/**
 * The organizer in position 3 is asked about a community of their own, so what refuses them is the
 * missing verification and not the ownership.
 */
const VERIFIED_STAFF: Rights = ['refused', 'refused', 'refused', 'refused', 'done', 'done'];
/**
 * For procedures, where a missing right is an error for all five others.
 */
const ADMINS: Rights = ['refused', 'refused', 'refused', 'refused', 'refused', 'done'];
/** For table reads: who has no right sees no row. */
const STAFF_SEES: Rights = ['refused', 'empty', 'empty', 'done', 'done', 'done'];
/**
 * As ADMINS, but a signed-in caller without the right gets no error: the row is hidden from them,
 * so their request hits nothing. Only the visitor is refused outright.
 */
const ADMINS_SEE: Rights = ['refused', 'empty', 'empty', 'empty', 'empty', 'done'];

/**
 * What the calls are about. The organizer is asked about things of their own, unverified community; everybody else
 * about those of the verified organizer's.
 */
export type Subject = {
  org: string;
  /**
   * A row of tournaments, while `post` below is a row of community_events. The two are easily
   * mixed up, since procedures take a post as p_event and this id as p_tid, p_tournament_id,
   * p_tournament or p_id.
   */
  event: string;
  /** An event that was deleted. */
  deleted: string;
  /** Posts: for single players, and for teams. */
  post: string;
  /**
   * Goes into p_event just as `post` does; procedures that sign up or manage teams need this one.
   */
  teamPost: string;
  /** A player team, signed up for the team post. Its captain is none of the callers. */
  team: string;
  /**
   * A handle and not an id: it is passed as p_handle.
   */
  captain: string;
  /** An id that nothing has yet. */
  free: string;
  /** The caller; for a visitor @mia. */
  user: string;
};

/**
 * The key is the procedure's name and `with` makes its named arguments; without `with` there are
 * none to give. It is a function because the subject differs between callers, so the ids are not
 * known when this table is loaded. The type takes any string as a key or argument name, so a
 * misspelled one is not caught by the type check. careerRow and noMatches stand further down and
 * can be used here only because function declarations are hoisted; as const arrows they would
 * throw on load.
 */
export const PROCEDURES: Record<string, { with?: (subject: Subject) => Record<string, unknown>; rights: Rights }> = {
  // Events
  delete_org_tournament: { with: ({ event }) => ({ p_tid: event }), rights: STAFF },
  tournament_deleted_at: { with: ({ deleted }) => ({ p_id: deleted }), rights: STAFF_SEES },
  undelete_tournament: { with: ({ deleted }) => ({ p_id: deleted }), rights: STAFF },

  // Organizations
  get_my_org: { rights: SIGNED_IN },
  ensure_my_workspace: { rights: SIGNED_IN },
  org_dashboard: { with: ({ org }) => ({ p_org: org }), rights: STAFF },

  // Accounts
  get_my_player_account: { rights: SIGNED_IN },
  upsert_my_player_account: {
    // No argument says whose account it is, so nothing from the subject is needed.
    with: () => ({
      p_handle: 'new_handle',
      p_display_name: 'New',
      p_tagline: '',
      p_avatar_url: '',
      p_banner_url: '',
      p_aura_color: '',
      p_signature_combo: '',
    }),
    rights: SIGNED_IN,
  },
  my_handle_changes: { rights: SIGNED_IN },
  get_my_join_code: { rights: SIGNED_IN },
  find_player_by_code: { with: () => ({ p_code: 'KVT-MIA2' }), rights: SIGNED_IN },
  search_player_accounts: { with: () => ({ p_query: 'mia' }), rights: SIGNED_IN },
  resolve_handles: { with: () => ({ p_handles: ['mia'] }), rights: SIGNED_IN },
  resolve_player_accounts: { with: () => ({ p_names: ['Mia'] }), rights: SIGNED_IN },
  list_tag_defs: { rights: EVERYBODY },

  // Sign-up of players
  register_for_event: { with: ({ post }) => ({ p_event: post }), rights: SIGNED_IN },
  unregister_from_event: { with: ({ post }) => ({ p_event: post }), rights: SIGNED_IN },
  set_my_receipt: { with: ({ post }) => ({ p_event: post, p_key: 'key' }), rights: SIGNED_IN },
  prereg_desk_status: { with: ({ post }) => ({ p_event: post }), rights: STAFF },
  set_prereg_lock: { with: ({ post }) => ({ p_event: post, p_locked: true }), rights: STAFF },
  list_event_registrations: { with: ({ post }) => ({ p_event: post }), rights: STAFF },
  checkin_registrant: { with: ({ post }) => ({ p_event: post, p_handle: 'mia' }), rights: STAFF },
  checkin_player_by_code: { with: ({ event }) => ({ p_tournament: event, p_code: 'KVT-MIA2' }), rights: STAFF },

  // Teams. The team is somebody else's: what its captain may do is tested with the teams.
  my_team: { rights: SIGNED_IN },
  create_team: {
    // The three flags stay false, so the line covers a plain team only. Who may set p_admin_direct
    // or p_official is not answered by SIGNED_IN here.
    with: () => ({
      p_name: 'Newcomers',
      p_logo_url: null,
      p_home_org: null,
      p_members: [],
      p_override: false,
      p_admin_direct: false,
      p_official: false,
    }),
    rights: SIGNED_IN,
  },
  team_update: { with: ({ team }) => ({ p_team: team, p_patch: { name: 'Renamed' } }), rights: ADMINS },
  team_set_size: { with: ({ team }) => ({ p_team: team, p_size: 5 }), rights: NOBODY },
  team_leave: { with: ({ team }) => ({ p_team: team }), rights: SIGNED_IN },
  team_add_member: {
    // The new member is given by name, without a handle. Staff are refused here, while
    // staff_team_invite, which also takes the team post, lets them through.
    with: ({ team }) => ({
      p_team: team,
      p_name: 'Zoe',
      p_handle: null,
      p_role: 'player',
      p_move: false,
      p_direct: false,
    }),
    rights: ADMINS,
  },
  team_cancel_invite: { with: ({ team }) => ({ p_team: team, p_handle: 'mia' }), rights: ADMINS },
  respond_team_invite: {
    // Nothing in the subject promises the caller an invite, so 'done' means no more than that the
    // right was there.
    with: ({ team }) => ({ p_team: team, p_accept: true, p_override: false }),
    rights: SIGNED_IN,
  },

  // Sign-up of teams
  create_team_and_register: {
    // Needs the team post; `post` is for single players and would be the wrong kind of event.
    with: ({ teamPost }) => ({
      p_event: teamPost,
      p_name: 'Newcomers',
      p_members: [],
      p_deck_id: null,
      p_override: false,
      p_switch: false,
    }),
    rights: SIGNED_IN,
  },
  register_team_for_event: {
    // Open to each signed-in caller although the team is somebody else's. Compare team_update,
    // which takes the same team and refuses all but the administrator.
    with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team, p_deck_id: null }),
    rights: SIGNED_IN,
  },
  accept_team_invite_for_event: {
    with: ({ teamPost, team }) => ({
      p_team: team,
      p_event: teamPost,
      p_deck_id: null,
      p_override: false,
      p_switch: false,
    }),
    rights: SIGNED_IN,
  },
  set_team_event_deck: {
    // The deck id is one that nothing has, so this line is about the right alone and not about a
    // deck that is found.
    with: ({ teamPost, free }) => ({ p_event: teamPost, p_deck_id: free }),
    rights: SIGNED_IN,
  },
  set_team_receipt: {
    // Refused even to staff and administrator, whereas set_my_receipt, its counterpart for single
    // players, is open to whoever is signed in.
    with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team, p_key: 'key' }),
    rights: NOBODY,
  },
  cancel_team_registration: { with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team }), rights: STAFF },
  team_event_view: { with: ({ teamPost }) => ({ p_event: teamPost }), rights: SIGNED_IN },
  list_event_teams: { with: ({ teamPost }) => ({ p_event: teamPost }), rights: STAFF },
  checkin_team_registration: {
    with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team, p_entry_id: 'entry', p_handles: [] }),
    rights: STAFF,
  },
  undo_team_checkin: { with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team }), rights: STAFF },
  move_team_event_player: {
    // The player is named by handle and the target by its label, not by an id.
    with: ({ teamPost }) => ({ p_event: teamPost, p_handle: 'mia', p_to_label: 'Walk-ins' }),
    rights: STAFF,
  },
  mark_team_paid: { with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team, p_paid: true }), rights: STAFF },
  staff_team_view: { with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team }), rights: STAFF },
  staff_team_role: {
    // The member is named by position in the team, not by handle as in the neighbouring lines.
    with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team, p_pos: 2, p_role: 'reserve' }),
    rights: STAFF,
  },
  staff_team_invite: {
    // Takes the team post besides the team. With the team alone, as in team_add_member, staff have
    // no right.
    with: ({ teamPost, team }) => ({
      p_event: teamPost,
      p_team: team,
      p_handle: 'zoe',
      p_role: 'player',
      p_direct: false,
    }),
    rights: STAFF,
  },
  staff_team_cancel_invite: {
    with: ({ teamPost, team }) => ({ p_event: teamPost, p_team: team, p_handle: 'zoe' }),
    rights: STAFF,
  },
  staff_team_deck: {
    // The captain is the one member that the team is sure to have, so the call names a real person
    // of the team; the deck is again an id that nothing has.
    with: ({ teamPost, team, captain, free }) => ({
      p_event: teamPost,
      p_team: team,
      p_handle: captain,
      p_deck_id: free,
    }),
    rights: STAFF,
  },
  staff_team_member_decks: {
    with: ({ teamPost, team, captain }) => ({ p_event: teamPost, p_team: team, p_handle: captain }),
    rights: STAFF,
  },

  // Official teams
  team_event_status: { with: ({ event }) => ({ p_tournament_id: event }), rights: STAFF },
  search_saved_teams: { with: () => ({ p_query: 'team' }), rights: ORGANIZERS },
  search_official_teams: { with: () => ({ p_query: 'team' }), rights: ORGANIZERS },
  create_official_teams: {
    // An empty list: the right is asked without a team having to be made. The unverified organizer
    // is refused although the event is their own.
    with: ({ event }) => ({ p_tournament_id: event, p_teams: [] }),
    rights: VERIFIED_STAFF,
  },
  link_official_teams: { with: ({ event }) => ({ p_tournament_id: event, p_links: [] }), rights: VERIFIED_STAFF },
  // Who may change which team is said for each team of the list.
  update_official_teams: { with: () => ({ p_items: [] }), rights: SIGNED_IN },
  set_team_official: { with: ({ event, team }) => ({ p_team: team, p_tournament_id: event }), rights: VERIFIED_STAFF },
  set_team_event_ranked: {
    with: ({ event }) => ({ p_tournament_id: event, p_ranked: false }),
    rights: VERIFIED_STAFF,
  },
  set_team_plays_for: { with: ({ team }) => ({ p_team: team }), rights: ADMINS },
  record_team_results: {
    // Staff need no verification for results, unlike for creating or linking official teams. With
    // no rows there is no result in the call that could fail for reasons of its own.
    with: ({ event }) => ({
      p_tournament_id: event,
      p_rows: [],
      p_team_size: 3,
      p_event_date: '2026-05-01',
      p_ops_known: 1,
    }),
    rights: STAFF,
  },
  admin_reopen_team_results: {
    // Staff may record results but not reopen them: this line and record_team_results differ in
    // position 3 and 4.
    with: ({ event }) => ({ p_tournament_id: event, p_hours: 1, p_reason: 'a wrong score' }),
    rights: ADMINS,
  },

  // Decks and parts
  my_decks: { rights: SIGNED_IN },
  upsert_deck: {
    // A null id names no existing deck, so no deck of the caller has to be there first.
    with: () => ({ p_id: null, p_name: 'Deck', p_combos: [], p_public: false }),
    rights: SIGNED_IN,
  },
  delete_deck: { with: ({ free }) => ({ p_id: free }), rights: SIGNED_IN },
  publish_deck: { with: ({ free }) => ({ p_id: free }), rights: SIGNED_IN },
  unpublish_deck: { with: ({ free }) => ({ p_id: free }), rights: SIGNED_IN },
  set_my_loadout: { with: () => ({ p_slot1: null, p_slot2: null }), rights: SIGNED_IN },
  get_build_gallery: { rights: EVERYBODY },
  toggle_deck_like: { with: ({ free }) => ({ p_deck: free }), rights: SIGNED_IN },
  player_decks_by_handle: { with: () => ({ p_handle: 'mia' }), rights: SIGNED_IN },
  player_loadout_by_handle: { with: () => ({ p_handle: 'mia' }), rights: ORGANIZERS },
  get_part_catalog: { rights: EVERYBODY },

  // What everybody may read on the product's pages
  public_events: { rights: EVERYBODY },
  public_players: { with: () => ({ p_query: 'mia' }), rights: EVERYBODY },
  public_organizations: { with: () => ({ p_query: 'community' }), rights: EVERYBODY },
  public_communities: { rights: EVERYBODY },
  public_community: { with: () => ({ p_slug: 'community-2' }), rights: EVERYBODY },
  public_profile: { with: () => ({ p_handle: 'mia' }), rights: EVERYBODY },
  public_leaderboard: { with: () => ({ p_metric: 'ladder' }), rights: EVERYBODY },
  public_recent: { rights: EVERYBODY },
  public_qualifiers: { rights: EVERYBODY },
  public_rivalries: { rights: EVERYBODY },

  // Feed, notices, follows and communities
  player_event_feed: { rights: SIGNED_IN },
  list_notifications: { rights: SIGNED_IN },
  notify_unread_count: { rights: SIGNED_IN },
  mark_notifications_read: { rights: SIGNED_IN },
  register_push_device: { with: () => ({ p_token: 'phone' }), rights: SIGNED_IN },
  unregister_push_device: { with: () => ({ p_token: 'phone' }), rights: SIGNED_IN },
  follow_by_ref: { with: () => ({ p_type: 'player', p_ref: 'mia' }), rights: SIGNED_IN },
  unfollow_by_ref: { with: () => ({ p_type: 'player', p_ref: 'mia' }), rights: SIGNED_IN },
  am_following_ref: { with: () => ({ p_type: 'player', p_ref: 'mia' }), rights: SIGNED_IN },
  my_community: { rights: SIGNED_IN },
  join_community: { with: ({ org }) => ({ p_org: org }), rights: SIGNED_IN },
  leave_community: { with: ({ org }) => ({ p_org: org }), rights: SIGNED_IN },
  list_community_members: { with: ({ org }) => ({ p_org: org }), rights: SIGNED_IN },
  set_community_member: {
    // Covers the action 'remove' only. Members may be listed by each signed-in caller, but changed
    // by staff alone.
    with: ({ org }) => ({ p_org: org, p_handle: 'mia', p_action: 'remove' }),
    rights: STAFF,
  },
  notify_round: {
    with: ({ event }) => ({
      p_tournament_id: event,
      p_round_id: 'r1',
      p_round_no: 1,
      p_label: 'Round 1',
      p_items: [],
    }),
    rights: STAFF,
  },

  // Points, career and awards. The names without _sb only send old pages on.
  award_org_points_sb: {
    // This line holds the real answer to who may award points; the old name below it answers
    // everybody.
    with: ({ org, event }) => ({ p_org: org, p_tournament_id: event, p_awards: [] }),
    rights: STAFF,
  },
  award_org_points: {
    // The same arguments as the line above, but a visitor gets 'done' here and 'refused' there. Do
    // not read it as a right to award points.
    with: ({ org, event }) => ({ p_org: org, p_tournament_id: event, p_awards: [] }),
    rights: EVERYBODY,
  },
  event_points_status: { with: ({ event }) => ({ p_tid: event }), rights: STAFF },
  recalculate_event_points: {
    // Staff may look at the state of the points with event_points_status, but starting and
    // cancelling a recalculation are both for administrators.
    with: ({ event }) => ({ p_tid: event, p_reason: 'a wrong score', p_ended_season: false }),
    rights: ADMINS,
  },
  cancel_event_points_recalc: { with: ({ event }) => ({ p_tid: event }), rights: ADMINS },
  admin_points_recalcs_waiting: { rights: ADMINS },
  get_global_points_scheme: { rights: SIGNED_IN },
  admin_set_global_points_scheme: { with: () => ({ p_scheme: {} }), rights: ADMINS },
  record_player_result_sb: { with: careerRow, rights: STAFF },
  record_player_result: { with: careerRow, rights: EVERYBODY },
  record_match_records_sb: { with: noMatches, rights: STAFF },
  record_match_records: { with: noMatches, rights: EVERYBODY },
  record_player_awards: {
    with: ({ event }) => ({
      p_tournament_id: event,
      p_event_date: '2026-05-01',
      p_rows: [],
      p_ops_known: 1,
      p_rv: 1,
    }),
    rights: STAFF,
  },
  event_team_awards: { with: ({ event }) => ({ p_tournament_id: event }), rights: STAFF },
  confirm_team_award: {
    // Names one player and one award, where record_player_awards above gets an empty list.
    with: ({ event }) => ({
      p_tournament_id: event,
      p_handle: 'mia',
      p_award: 'rookie',
      p_value: 1,
      p_provisional: false,
      p_rv: 1,
      p_on: true,
    }),
    rights: STAFF,
  },

  // Administration
  admin_stats: { rights: ADMINS },
  admin_recent_activity: { rights: ADMINS },
  admin_list_accounts: { rights: ADMINS },
  admin_provision_org: { with: () => ({ p_email: 'mia@players.test', p_org_name: 'New' }), rights: ADMINS },
  admin_set_role: { with: ({ user }) => ({ p_user_id: user, p_role: 'admin' }), rights: ADMINS },
  admin_set_org_verified: { with: ({ org }) => ({ p_org: org, p_verified: true }), rights: ADMINS },
  admin_rename_org: { with: ({ org }) => ({ p_org: org, p_name: 'Renamed' }), rights: ADMINS },
  admin_reset_org_password: { with: ({ user }) => ({ p_user_id: user, p_password: 'secret' }), rights: ADMINS },
  admin_search_player_accounts: { with: () => ({ p_query: 'mia' }), rights: ADMINS },
  admin_set_player_verified: { with: ({ user }) => ({ p_user_id: user, p_verified: true }), rights: ADMINS },
  admin_set_player_suspended: { with: ({ user }) => ({ p_user_id: user, p_suspended: false }), rights: ADMINS },
  admin_set_player_tags: { with: ({ user }) => ({ p_user_id: user, p_tags: ['developer'] }), rights: ADMINS },
  admin_delete_player_account: { with: ({ user }) => ({ p_user_id: user }), rights: ADMINS },
  admin_upsert_tag_def: {
    with: () => ({ p_slug: 'judge', p_label: 'Judge', p_emoji: '', p_hue: '' }),
    rights: ADMINS,
  },
  admin_delete_tag_def: { with: () => ({ p_slug: 'judge' }), rights: ADMINS },
  admin_list_events: { rights: ADMINS },
  admin_set_event_published: { with: ({ post }) => ({ p_id: post, p_published: true }), rights: ADMINS },
  admin_delete_event: { with: ({ post }) => ({ p_id: post }), rights: ADMINS },
};

/**
 * Names of columns or of a procedure's arguments, with their values.
 */
type Row = Record<string, unknown>;

/**
 * Arguments for both record_player_result_sb and record_player_result. Sharing them keeps the two
 * lines alike, so that a different answer can come only from the name that is called.
 */
function careerRow({ org, event }: Subject): Row {
  // Each becomes an argument with p_ before it and the value 1: 'wins' gives p_wins: 1.
  const counts = ['placement', 'wins', 'losses', 'spin', 'over', 'burst', 'xtreme'];
  // The same with false: 'swiss_king' gives p_swiss_king: false. With the five written out below
  // and the seven counts this makes 18 arguments.
  const titles = ['is_champion', 'is_runner_up', 'made_cut', 'swiss_king', 'king_slayer', 'bird_king'];
  return {
    p_handle: 'mia',
    p_tournament_id: event,
    p_org_id: org,
    p_event_name: 'Cup',
    p_event_date: '2026-05-01',
    ...Object.fromEntries(counts.map((name) => [`p_${name}`, 1])),
    ...Object.fromEntries(titles.map((name) => [`p_${name}`, false])),
  };
}

/**
 * Shared by record_match_records_sb and its old name, for the same reason as careerRow.
 */
function noMatches({ org, event }: Subject): Row {
  return { p_org: org, p_tournament_id: event, p_season_id: null, p_matches: [] };
}

/**
 * What is needed to try the four kinds of direct request on one table. `where` picks the row for
 * three of them, while `add` brings a row of its own.
 */
type TableLine = {
  /**
   * The list of columns to read, separated by commas. The right to read is tested for these only;
   * a column left out here is not covered.
   */
  columns: string;
  /** The row that is read, changed and removed. */
  where: (subject: Subject) => Row;
  /**
   * Given even where nobody may add, since the refusal has to be tried with something.
   */
  add: (subject: Subject) => Row;
  /**
   * A plain value, not a function: no change depends on the subject.
   */
  change: Row;
  /**
   * 'empty' occurs for reading, changing and removing, never for adding. In Postgres a row that a
   * policy hides is simply not hit by an update or delete, but a new row that a policy forbids is
   * an error.
   */
  rights: { read: Rights; add: Rights; change: Rights; remove: Rights };
};

/** A table without a line is for procedures only: every direct request must be refused. */
export const TABLES: Record<string, TableLine> = {
  tournaments: {
    columns: 'id, name, status, snapshot',
    // The published event shows the one row of rights where a visitor gets more than a player:
    // position 0 is 'done', 1 and 2 are 'empty'.
    where: ({ event }) => ({ id: event }),
    // The new row names the community in org_id, and that is what makes the caller staff or not.
    // The id comes from the sender, so it has to be one that nothing has.
    add: ({ free, org }) => ({ id: free, org_id: org, name: 'New' }),
    change: { name: 'Renamed' },
    // A visitor watches published events.
    rights: {
      read: ['done', 'empty', 'empty', 'done', 'done', 'done'],
      add: STAFF,
      change: STAFF_SEES,
      remove: NOBODY,
    },
  },
  op_log: {
    columns: 'op_id, seq',
    // Matches all entries of the event, so it can hit several rows. Entries are only ever added by
    // direct requests: changing and removing are refused even to the administrator.
    where: ({ event }) => ({ tournament_id: event }),
    add: ({ free, event }) => ({
      op_id: free,
      tournament_id: event,
      device_id: 'desk',
      lamport: 1,
      type: 'X',
      payload: {},
    }),
    change: { type: 'Y' },
    rights: { read: STAFF_SEES, add: STAFF, change: NOBODY, remove: NOBODY },
  },
  community_events: {
    columns: 'id, title',
    where: ({ post }) => ({ id: post }),
    // Here the unverified organizer is refused, although STAFF_SEES lets them change and remove
    // posts of their own community.
    add: ({ org }) => ({ org_id: org, title: 'New' }),
    change: { title: 'Renamed' },
    rights: {
      read: STAFF_SEES,
      add: ['refused', 'refused', 'refused', 'refused', 'done', 'done'],
      change: STAFF_SEES,
      remove: STAFF_SEES,
    },
  },
  organizations: {
    columns: 'id, name',
    // The caller without a right gets 'empty' for a change, not an error, because the row is
    // hidden from them.
    where: ({ org }) => ({ id: org }),
    add: () => ({ name: 'New' }),
    change: { name: 'Renamed' },
    rights: { read: STAFF_SEES, add: NOBODY, change: STAFF_SEES, remove: NOBODY },
  },
  players: {
    columns: 'id, display_name, points_total',
    // Both columns are needed: the two organizers are asked about different communities, and each
    // must find an 'entrant' in their own. Without that row, reading would be 'empty' for staff
    // too.
    where: ({ org }) => ({ org_id: org, id: 'entrant' }),
    add: ({ org }) => ({ org_id: org, id: 'new', display_name: 'New' }),
    change: { display_name: 'Renamed' },
    rights: { read: STAFF_SEES, add: STAFF, change: STAFF_SEES, remove: NOBODY },
  },
  player_accounts: {
    columns: 'handle, display_name',
    // Each signed-in caller may read another player's row, but no direct request writes one, not
    // even to the caller's own account.
    where: () => ({ handle: 'mia' }),
    add: () => ({ handle: 'new', display_name: 'New' }),
    change: { display_name: 'Renamed' },
    rights: { read: SIGNED_IN, add: NOBODY, change: NOBODY, remove: NOBODY },
  },
  points_ledger: {
    columns: 'account_handle, points',
    // Needs at least one entry in the community; otherwise staff would see nothing and look like
    // callers without a right.
    where: ({ org }) => ({ org_id: org }),
    add: ({ org }) => ({ org_id: org, points: 100 }),
    change: { points: 100 },
    rights: { read: STAFF_SEES, add: NOBODY, change: NOBODY, remove: NOBODY },
  },
  profiles: {
    columns: 'role',
    // The caller's own row, so SIGNED_IN says that people read their own role. It does not say
    // whether they may read somebody else's.
    where: ({ user }) => ({ user_id: user }),
    // The caller tries to make themselves administrator, here with a new row and below with a
    // change. Both must be refused; admin_set_role is the procedure for it.
    add: ({ user }) => ({ user_id: user, role: 'admin' }),
    change: { role: 'admin' },
    rights: { read: SIGNED_IN, add: NOBODY, change: NOBODY, remove: NOBODY },
  },
  seasons: {
    columns: 'name, active',
    // Open to visitors as well, so each community asked about needs a season for 'done' to be
    // seen.
    where: ({ org }) => ({ org_id: org }),
    add: ({ org }) => ({ org_id: org, name: 'New' }),
    change: { name: 'Renamed' },
    rights: { read: EVERYBODY, add: NOBODY, change: NOBODY, remove: NOBODY },
  },
  site_config: {
    columns: 'sponsor_name, sponsor_logo_url, sponsor_url',
    // The row with id 1. An administrator may change the sponsor here, but points_scheme is listed
    // in SERVER_ONLY and has admin_set_global_points_scheme instead.
    where: () => ({ id: 1 }),
    add: () => ({ id: 1 }),
    change: { sponsor_name: 'New' },
    rights: { read: EVERYBODY, add: NOBODY, change: ADMINS_SEE, remove: NOBODY },
  },
};

/** Columns that no request may write, whoever sends it. */
export const SERVER_ONLY: Record<string, Row> = {
  organizations: { verified: true, slug: 'taken' },
  tournaments: { season_id: null },
  community_events: { published: true, prereg_locked_at: null, prereg_closed_at: null, slug: 'taken' },
  players: { points_total: 100 },
  site_config: { points_scheme: {} },
};
