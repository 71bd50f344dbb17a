-- All tags of a player, in the order shown. Refuses: not authorized.
create or replace function admin_set_player_tags(p_user_id uuid, p_tags text[]) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update player_accounts set tags = coalesce(p_tags, '{}') where user_id = p_user_id;
  if not found then raise exception 'This player profile no longer exists.'; end if;
end $$;
