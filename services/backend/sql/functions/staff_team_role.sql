-- Makes a member the captain, the reserve or a player. The client reads status 'updated', 'unchanged', 'stale',
-- 'transfer_first', 'captain_needs_account', 'reserve_taken' or 'team_retired'; a checked-in team waits again
-- (unchecked).
-- Refuses: not authorized, not_registered, started: <sentence>.
create or replace function staff_team_role(p_event uuid, p_team uuid, p_pos int, p_role text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration_before_start(p_event, p_team);
  v_team teams;
  v_member team_members;
  v_by text := coalesce(app.display_name(app.user_id()), 'the desk');
  v_meta jsonb;
  v_link text;
begin
  perform app.lock_teams(p_team);
  select * into v_team from teams where id = p_team;
  select * into v_member from team_members where team_id = p_team and pos = p_pos;
  if v_team.status = 'retired' then return jsonb_build_object('status', 'team_retired'); end if;
  if v_member.team_id is null or p_role not in ('captain', 'player', 'reserve') then
    return jsonb_build_object('status', 'stale');
  end if;
  if v_member.role = p_role then return jsonb_build_object('status', 'unchanged'); end if;
  if v_member.role = 'captain' then return jsonb_build_object('status', 'transfer_first'); end if;
  if p_role = 'captain' and v_member.user_id is null then
    return jsonb_build_object('status', 'captain_needs_account');
  end if;
  if p_role = 'reserve' and exists (select from team_members where team_id = p_team and role = 'reserve') then
    return jsonb_build_object('status', 'reserve_taken');
  end if;

  v_meta := jsonb_build_object('team', v_team.name, 'by', v_by);
  v_link := '/team/' || v_team.slug;
  if p_role = 'captain' then
    update team_members set role = 'player' where team_id = p_team and role = 'captain';
    perform app.notify(v_member.user_id, 'team_captain_set', v_meta || '{"you": true}', v_link, app.user_id());
    perform app.notify_each(app.members_of(p_team), v_member.user_id,
      'team_captain_set', v_meta || jsonb_build_object('name', v_member.name), v_link);
  else
    perform app.notify(v_member.user_id, 'team_role_set', v_meta || jsonb_build_object('role', p_role), v_link,
      app.user_id());
  end if;
  update team_members set role = p_role where team_id = p_team and pos = p_pos;
  return jsonb_build_object('status', 'updated', 'unchecked', app.uncheck_team(p_event, p_team));
end $$;
