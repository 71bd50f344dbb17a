-- Takes an invitation of a signed-up team back. The client reads status 'cancelled' or 'no_invite'.
-- Refuses: not authorized, not_registered.
create or replace function staff_team_cancel_invite(p_event uuid, p_team uuid, p_handle text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration(p_event, p_team);
begin
  return jsonb_build_object('status', app.cancel_invite(p_team, p_handle));
end $$;
