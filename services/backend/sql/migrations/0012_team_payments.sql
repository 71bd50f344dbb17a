-- What a team has paid for an event outlives its sign-up: it may cancel and come back.
create table team_payments (
  event_id uuid not null references community_events on delete cascade,
  team_id uuid not null references teams on delete cascade,
  receipt_key text,
  receipt_at timestamptz,
  paid_at timestamptz,
  primary key (event_id, team_id)
);
create index team_payments_team on team_payments (team_id);

insert into team_payments (event_id, team_id, receipt_key, receipt_at, paid_at)
select event_id, team_id, receipt_key, receipt_at, paid_at
from team_registrations
where receipt_key is not null or paid_at is not null;
alter table team_registrations drop column receipt_key, drop column receipt_at, drop column paid_at;
