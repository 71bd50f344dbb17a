-- Teams by name, disbanded ones included: for organizers. Refuses: not authorized.
create or replace function search_saved_teams(p_query text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_organizer());
  return app.find_teams(p_query, false);
end $$;
