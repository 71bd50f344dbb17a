-- Official teams by name: for organizers. Refuses: not authorized.
create or replace function search_official_teams(p_query text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_organizer());
  return app.find_teams(p_query, true);
end $$;
