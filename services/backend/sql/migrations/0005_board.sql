-- Posts on the events board, sign-up of players and teams, and the teams themselves.

create table community_events (
  id uuid primary key default gen_random_uuid(),
  org_id uuid not null references organizations on delete cascade,
  slug text unique,
  title text not null,
  blurb text,
  location text,
  event_date date,
  poster_url text,
  -- Deleting an event takes the posts that announce it along.
  tournament_id uuid references tournaments on delete cascade,
  status text not null default 'upcoming' check (status in ('upcoming', 'live', 'completed')),
  published boolean not null default true,
  decks_played int,
  created_at timestamptz not null default now(),
  downpayment_required boolean not null default false,
  receipt_required boolean not null default false,
  prereg_opens_at timestamptz,
  prereg_closes_at timestamptz,
  call_time_display text,
  start_time_display text,
  team_size int constraint community_events_team_size_ck check (team_size in (3, 5)),
  event_format text constraint community_events_event_format_ck
    check (event_format in ('swiss', 'swiss_only', 'groups', 'groups_only', 'single', 'double')),
  reserve_required boolean not null default false,
  -- The organizer closed sign-up by hand.
  prereg_locked_at timestamptz,
  -- Round 1 was paired.
  prereg_closed_at timestamptz
);
create index community_events_org on community_events (org_id, event_date desc);
create index community_events_tournament on community_events (tournament_id);
create index community_events_board on community_events (event_date) where published;

create table event_registrations (
  event_id uuid not null references community_events on delete cascade,
  user_id uuid not null references player_accounts on delete cascade,
  deck_count int not null default 1,
  deck_ids uuid[] not null default '{}',
  registered_at timestamptz not null default clock_timestamp(),
  source text,
  receipt_key text,
  receipt_at timestamptz,
  paid_at timestamptz,
  checked_in_at timestamptz,
  dropped_at timestamptz,
  drop_reason text,
  -- True when the player cancelled, false when the organizer dropped them.
  drop_self boolean not null default false,
  -- The decks as they were at check-in.
  desk_decks jsonb,
  primary key (event_id, user_id)
);
create index event_registrations_user on event_registrations (user_id);

create table receipts (
  key text primary key check (key !~ '/'),
  event_id uuid not null references community_events on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  type text not null,
  created_at timestamptz not null default now()
);
create index receipts_event on receipts (event_id);
create index receipts_user on receipts (user_id);

create table teams (
  id uuid primary key default gen_random_uuid(),
  slug text not null unique,
  name text not null,
  name_key text not null,
  logo_url text,
  status text not null default 'unofficial' check (status in ('unofficial', 'active', 'retired')),
  team_size int not null default 3 check (team_size in (3, 5)),
  home_org uuid references organizations on delete set null,
  -- The community that made the team official.
  registered_org uuid references organizations on delete set null,
  -- Set by an administrator; else the community follows from the team.
  plays_for_org uuid references organizations on delete set null,
  official_request_org uuid references organizations on delete set null,
  created_by uuid references auth.users on delete set null,
  created_at timestamptz not null default now()
);
create unique index teams_name on teams (name_key) where status <> 'retired';
create index teams_creator on teams (created_by, created_at);

create table team_members (
  team_id uuid not null references teams on delete cascade,
  pos int not null check (pos > 0),
  name text not null,
  role text not null check (role in ('captain', 'player', 'reserve')),
  -- Null: a name without an account.
  user_id uuid unique references player_accounts on delete cascade,
  joined_at timestamptz not null default clock_timestamp(),
  primary key (team_id, pos)
);
create unique index team_members_captain on team_members (team_id) where role = 'captain';
create unique index team_members_reserve on team_members (team_id) where role = 'reserve';

create table team_invites (
  id uuid primary key default gen_random_uuid(),
  team_id uuid not null references teams on delete cascade,
  user_id uuid not null references player_accounts on delete cascade,
  role text not null check (role in ('player', 'reserve')),
  invited_by uuid references auth.users on delete set null,
  created_at timestamptz not null default clock_timestamp(),
  state text not null default 'open' check (state in ('open', 'accepted', 'declined', 'cancelled')),
  answered_at timestamptz
);
create unique index team_invites_open on team_invites (team_id, user_id) where state = 'open';
create index team_invites_user on team_invites (user_id, state);
create index team_invites_inviter on team_invites (invited_by, created_at);

create table team_registrations (
  event_id uuid not null references community_events on delete cascade,
  team_id uuid not null references teams on delete cascade,
  registered_by uuid references auth.users on delete set null,
  created_at timestamptz not null default clock_timestamp(),
  receipt_key text,
  receipt_at timestamptz,
  paid_at timestamptz,
  checked_in_at timestamptz,
  entry_id text,
  -- Who plays, fixed at check-in: [{name, role, handle?, user_id?}], the captain first.
  lineup jsonb,
  -- False when the check-in came from linking the team to an entry.
  lineup_saved boolean not null default false,
  primary key (event_id, team_id)
);
create index team_registrations_team on team_registrations (team_id);
create unique index team_registrations_entry on team_registrations (event_id, entry_id);

create table team_event_decks (
  event_id uuid not null,
  team_id uuid not null,
  user_id uuid not null references player_accounts on delete cascade,
  deck_id uuid references decks on delete set null,
  -- The deck as it was at check-in.
  deck jsonb,
  primary key (event_id, team_id, user_id),
  foreign key (event_id, team_id) references team_registrations on delete cascade
);
create index team_event_decks_user on team_event_decks (user_id);

-- At this event the desk put the player on another team than their own.
create table team_event_moves (
  event_id uuid not null references community_events on delete cascade,
  user_id uuid not null references player_accounts on delete cascade,
  from_team uuid references teams on delete cascade,
  to_team uuid references teams on delete cascade,
  to_label text,
  at timestamptz not null default clock_timestamp(),
  primary key (event_id, user_id)
);
create index team_event_moves_user on team_event_moves (user_id);
