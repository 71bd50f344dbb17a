-- The player with this check-in code, typed in any way; null when nobody has it.
create or replace function find_player_by_code(p_code text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return (select app.person(account) from player_accounts account where user_id = app.user_by_code(p_code));
end $$;
