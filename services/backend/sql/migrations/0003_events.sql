-- The events that desks run, and their op logs: the log is the event, everything else is read from it.

create table tournaments (
  id uuid primary key,
  org_id uuid not null references organizations on delete cascade,
  name text not null,
  status text not null default 'live',
  format jsonb,
  scoring_rules jsonb,
  tiebreaker_chain jsonb,
  snapshot jsonb,
  public_slug text,
  season_id uuid references seasons on delete set null,
  created_at timestamptz not null default now()
);
create index tournaments_org on tournaments (org_id, created_at desc);
create index tournaments_season on tournaments (season_id);

create sequence op_log_seq;

create table op_log (
  op_id text primary key,
  tournament_id uuid not null references tournaments on delete cascade,
  device_id text not null,
  lamport bigint not null,
  type text not null,
  payload jsonb not null constraint op_log_payload_ck check (jsonb_typeof(payload) = 'object'),
  wall_clock text,
  -- Set when the row is stored; what a client sends here is ignored.
  seq bigint not null
);
create unique index op_log_event_seq on op_log (tournament_id, seq);
create index op_log_rounds on op_log (tournament_id) where type in ('PAIR_ROUND', 'UNPAIR_ROUND', 'STEP_BACK_ROUND');

create table deleted_tournaments (
  id uuid primary key,
  org_id uuid not null references organizations on delete cascade,
  name text not null,
  deleted_at timestamptz not null default now(),
  deleted_by uuid references auth.users on delete set null
);
create index deleted_tournaments_org on deleted_tournaments (org_id);
