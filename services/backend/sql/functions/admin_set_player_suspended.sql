-- A suspended player keeps everything, but cannot do anything with teams. Refuses: not authorized.
create or replace function admin_set_player_suspended(p_user_id uuid, p_suspended boolean) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update player_accounts set suspended = p_suspended where user_id = p_user_id;
  if not found then raise exception 'This player profile no longer exists.'; end if;
end $$;
