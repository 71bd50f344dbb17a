-- Players by name or handle, the best match first.
create or replace function search_player_accounts(p_query text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return app.find_players(p_query);
end $$;
