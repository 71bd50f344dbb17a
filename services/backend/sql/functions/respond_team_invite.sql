-- Answers an invitation. The client reads status 'joined' or 'declined'.
-- Refuses: on_team: <team> (again with p_override), on_team_event: <json> (both teams are signed up for one event: the
-- client goes on with accept_team_invite_for_event), no_invite, team_full, team_retired, already_member, suspended.
create or replace function respond_team_invite(p_team uuid, p_accept boolean, p_override boolean) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_inviter uuid;
begin
  if p_accept then
    perform app.accept_invite(p_team, coalesce(p_override, false), false);
    return jsonb_build_object('status', 'joined');
  end if;
  update team_invites set state = 'declined', answered_at = now()
  where team_id = p_team and user_id = v_user and state = 'open'
  returning invited_by into v_inviter;
  if not found then raise exception 'no_invite'; end if;
  perform app.notify(v_inviter,
    'team_invite_declined', jsonb_build_object('name', app.display_name(v_user), 'team', name),
    '/team/' || slug, v_user)
  from teams where id = p_team;
  return jsonb_build_object('status', 'declined');
end $$;
