-- Takes an invitation back. The client reads status 'cancelled' or 'no_invite'. Refuses: not authorized.
create or replace function team_cancel_invite(p_team uuid, p_handle text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
begin
  perform app.need(app.is_admin() or app.can_manage(p_team, v_user));
  return jsonb_build_object('status', app.cancel_invite(p_team, p_handle));
end $$;
