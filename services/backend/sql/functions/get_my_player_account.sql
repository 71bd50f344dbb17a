-- The caller's own profile with its join code. Null means that there is none yet, and starts the onboarding.
create or replace function get_my_player_account() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (select app.account(account) from player_accounts account where user_id = v_user);
end $$;
