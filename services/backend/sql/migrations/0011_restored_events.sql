-- What only the server knew of a deleted event, for when it is restored. Null for events deleted before this.
alter table deleted_tournaments add column kept jsonb;
