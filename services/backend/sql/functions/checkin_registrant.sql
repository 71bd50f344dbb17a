-- Checks a registered player in. Repeats are harmless, an unknown handle changes nothing. Refuses: not authorized.
create or replace function checkin_registrant(p_event uuid, p_handle text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.event_staff(p_event));
  perform app.checkin(p_event, app.user_by_handle(p_handle));
end $$;
