-- Invites a player to a signed-up team; administrators may add them at once, which sends a checked-in team back to
-- waiting (unchecked). The client reads the status words of team_add_member, and 'on_other_team' and 'team_retired';
-- on_team names the team an invited player is on now. Refuses: not authorized, not_registered, started: <sentence>.
create or replace function staff_team_invite(p_event uuid, p_team uuid, p_handle text, p_role text, p_direct boolean)
returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration_before_start(p_event, p_team);
  v_status text;
begin
  if p_direct then perform app.need(app.is_admin()); end if;
  v_status := app.invite(p_team, p_handle, p_role, coalesce(p_direct, false));
  return jsonb_build_object('status', v_status,
    'on_team', (select name from teams where v_status = 'invited' and id = app.team_of(app.user_by_handle(p_handle))),
    'unchecked', case when v_status = 'added' then app.uncheck_team(p_event, p_team) end);
end $$;
