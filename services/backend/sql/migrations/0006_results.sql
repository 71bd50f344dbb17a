-- What remains of an event for its players, teams and community.

create table players (
  org_id uuid not null references organizations on delete cascade,
  id text not null,
  display_name text not null,
  -- The sum of the entrant's rows in points_ledger.
  points_total int not null default 0,
  primary key (org_id, id)
);

create table points_ledger (
  id bigint generated always as identity primary key,
  org_id uuid not null references organizations on delete cascade,
  tournament_id uuid references tournaments on delete cascade,
  player_id text,
  account_handle text references player_accounts (handle) on update cascade on delete cascade,
  points int not null,
  reason text not null default 'season',
  season_id uuid references seasons on delete set null,
  created_at timestamptz not null default now()
);
create index points_ledger_player on points_ledger (org_id, player_id);
create index points_ledger_event on points_ledger (tournament_id);
create index points_ledger_handle on points_ledger (account_handle);
create index points_ledger_season on points_ledger (season_id);

create table event_points (
  tournament_id uuid primary key references tournaments on delete cascade,
  first_awarded_at timestamptz,
  locked_from timestamptz,
  -- A recalculation that waits for the next recording: {requested_at, reason, ended_season}.
  recalc jsonb,
  -- What was last done to locked points: {action, at, reason}.
  last jsonb
);
create index event_points_waiting on event_points (tournament_id) where recalc is not null;

create table points_audit (
  id bigint generated always as identity primary key,
  tournament_id uuid not null references tournaments on delete cascade,
  by uuid references auth.users on delete set null,
  at timestamptz not null default now(),
  reason text,
  before jsonb not null,
  after jsonb not null
);
create index points_audit_event on points_audit (tournament_id);

create table career_results (
  tournament_id uuid not null references tournaments on delete cascade,
  user_id uuid not null references player_accounts on delete cascade,
  org_id uuid not null references organizations on delete cascade,
  event_name text not null,
  event_date date,
  placement int,
  wins int not null default 0,
  losses int not null default 0,
  is_champion boolean not null default false,
  is_runner_up boolean not null default false,
  made_cut boolean not null default false,
  swiss_king boolean not null default false,
  king_slayer boolean not null default false,
  bird_king boolean not null default false,
  spin int not null default 0,
  over int not null default 0,
  burst int not null default 0,
  xtreme int not null default 0,
  -- Players of the event, counted from its log.
  field int not null default 0,
  primary key (tournament_id, user_id)
);
create index career_results_user on career_results (user_id);
create index career_results_org on career_results (org_id);
create index career_results_date on career_results (event_date);

create table match_records (
  tournament_id uuid not null references tournaments on delete cascade,
  match_id text not null,
  org_id uuid not null references organizations on delete cascade,
  season_id uuid references seasons on delete set null,
  -- Of a draw: side A and side B.
  winner uuid references player_accounts on delete cascade,
  loser uuid references player_accounts on delete cascade,
  is_draw boolean not null default false,
  stage text not null check (stage in ('swiss', 'knockout')),
  winner_deck jsonb,
  loser_deck jsonb,
  played_at timestamptz not null default now(),
  primary key (tournament_id, match_id)
);
create index match_records_winner on match_records (winner);
create index match_records_loser on match_records (loser);
create index match_records_org on match_records (org_id);

create table player_awards (
  tournament_id uuid not null references tournaments on delete cascade,
  user_id uuid not null references player_accounts on delete cascade,
  award text not null check (
    award in ('league_mvp', 'finals_mvp', 'rookie', 'stamina_king', 'overlord', 'burst_god', 'xtreme_champion')
  ),
  value numeric,
  provisional boolean not null default false,
  -- Version of the rules that gave the award: an older console never replaces a newer answer.
  rv int not null default 1,
  event_date date,
  team_event boolean not null default false,
  primary key (tournament_id, user_id, award)
);
create index player_awards_user on player_awards (user_id);

-- Which official team an entry of an event was: one entry a team and event.
create table team_links (
  tournament_id uuid not null references tournaments on delete cascade,
  entry_id text not null,
  team_id uuid not null references teams on delete cascade,
  primary key (tournament_id, entry_id),
  unique (tournament_id, team_id)
);
create index team_links_team on team_links (team_id);

create table team_events (
  tournament_id uuid primary key references tournaments on delete cascade,
  -- False: a practice event, saved but never ranked.
  ranked boolean not null default true,
  first_recorded_at timestamptz,
  locked_from timestamptz,
  reopen_reason text
);

create table team_results (
  tournament_id uuid not null references tournaments on delete cascade,
  entry_id text not null,
  name text not null,
  placement int,
  match_wins int not null default 0,
  match_losses int not null default 0,
  board_diff int not null default 0,
  made_cut boolean not null default false,
  is_champion boolean not null default false,
  is_runner_up boolean not null default false,
  withdrawn boolean not null default false,
  roster jsonb not null default '[]',
  team_size int,
  event_date date,
  primary key (tournament_id, entry_id)
);
create index team_results_date on team_results (event_date);
