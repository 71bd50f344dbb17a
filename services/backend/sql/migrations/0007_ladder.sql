-- The yearly ladder, kept up to date with the career rows it is counted from: a player's own page shows a rank without
-- reading everybody's results.
create table ladder (
  year int not null,
  user_id uuid not null references player_accounts on delete cascade,
  points int not null,
  events int not null,
  titles int not null,
  primary key (year, user_id)
);
create index ladder_rank on ladder (year, points desc);
create index ladder_user on ladder (user_id);
