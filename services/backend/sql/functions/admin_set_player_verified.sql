-- The verified mark of a profile. Refuses: not authorized.
create or replace function admin_set_player_verified(p_user_id uuid, p_verified boolean) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update player_accounts set verified = p_verified where user_id = p_user_id;
  if not found then raise exception 'This player profile no longer exists.'; end if;
end $$;
