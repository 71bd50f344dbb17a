-- The caller leaves their team. Captaincy passes on; a team without anybody who has an account is disbanded.
create or replace function team_leave(p_team uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
begin
  perform app.lock_player(v_user);
  if app.team_of(v_user) is distinct from p_team then raise exception 'You are not on that team any more.'; end if;
  perform app.leave_team(v_user);
end $$;
