export const OP_TYPES = [
  'REGISTER_PLAYER',
  'LINK_PLAYER',
  'RENAME_PLAYER',
  'SET_PLAYER_DECKS',
  'CONFIRM_ROUND1_DECKS',
  'DROP_PLAYER',
  'RESEED',
  'PAIR_ROUND',
  'UNPAIR_ROUND',
  'STEP_BACK_ROUND',
  'ENTER_GAME_RESULT',
  'AMEND_RESULT',
  'SET_RESULT',
  'SCORE_DELTA',
  'ASSIGN_TABLE',
  'CLOSE_ROUND',
  'START_TOPCUT',
  'SET_BROADCAST',
  'CROWN_CHAMPION',
  'AWARD_POINTS',
  'UPDATE_CONFIG',
  'SET_FORMAT',
  'SET_TEAM',
  'TEAM_NOTE',
  'SET_PHASES',
  'WALKOVER',
  'SET_RANK_RULE',
  'SET_PLACE_RULE',
  'SET_FINAL_BO',
  'SET_CLINCH_RULE',
] as const;
export type OpType = (typeof OP_TYPES)[number];

/** One entry of an event's log. A log may hold types that only a newer build knows. */
export type Op = {
  opId: string;
  tournamentId: string;
  deviceId: string;
  lamport: number;
  type: OpType | (string & {});
  payload: Record<string, unknown>;
  /** The making device's clock: informative, never used for ordering. */
  wallClock: string;
};
