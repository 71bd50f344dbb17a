-- Players by name or handle, from 2 characters on.
create or replace function public_players(p_query text) returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select case when length(app.canon_handle(p_query)) >= 2 then app.find_players(p_query) else '[]' end
$$;
