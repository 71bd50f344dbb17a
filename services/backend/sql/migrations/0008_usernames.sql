-- Who signs in by username, as organizers without an e-mail address do.
alter table profiles add column username text unique;
