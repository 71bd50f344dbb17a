-- Removes a player's profile with every result, deck, follow, notice and sign-up. The sign-in stays and may make a new
-- profile, under a new handle. Refuses: not authorized.
create or replace function admin_delete_player_account(p_user_id uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  delete from player_accounts where user_id = p_user_id;
end $$;
