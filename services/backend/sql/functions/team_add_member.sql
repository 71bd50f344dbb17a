-- Invites a player by handle, or adds a name without an account. The client reads status 'invited', 'added',
-- 'already_invited', 'already_member', 'declined_recently', 'team_full', 'reserve_taken', 'invite_limit' or
-- 'not_found'.
-- Refuses: not authorized. Only administrators add a player without asking (p_direct), also off another team (p_move).
create or replace function team_add_member(p_team uuid, p_name text, p_handle text, p_role text, p_move boolean,
  p_direct boolean) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
begin
  perform app.need(app.is_admin() or app.can_manage(p_team, v_user) and not coalesce(p_move or p_direct, false));
  return jsonb_build_object('status', case when coalesce(p_handle, '') <> ''
    then app.invite(p_team, p_handle, p_role, coalesce(p_direct, false), coalesce(p_move, false))
    else app.add_name(p_team, p_name, p_role) end);
end $$;
