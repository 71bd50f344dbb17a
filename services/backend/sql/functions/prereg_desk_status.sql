-- Whether players can sign up for the post, how many did, and a text that changes with their list.
-- Refuses: not authorized.
create or replace function prereg_desk_status(p_event uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.event_staff(p_event));
  return app.prereg_status(p_event);
end $$;
