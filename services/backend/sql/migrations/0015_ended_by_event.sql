-- A post that ended with its event goes on with it, too. One that somebody finished by hand doesn't.
alter table community_events add ended_by_event boolean not null default false;
