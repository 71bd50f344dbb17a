-- The handles of a deleted player stay taken and belong to nobody: old events name them, and whoever took one would get
-- the results.
alter table player_handles
  alter column user_id drop not null,
  drop constraint player_handles_user_id_fkey,
  add constraint player_handles_user_id_fkey foreign key (user_id) references player_accounts on delete set null;
