-- The players who signed up for a post, in order, with their decks. Refuses: not authorized.
create or replace function list_event_registrations(p_event uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.event_staff(p_event));
  return app.registrations(p_event);
end $$;
