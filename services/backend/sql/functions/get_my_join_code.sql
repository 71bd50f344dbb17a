-- The caller's check-in code; null without a profile.
create or replace function get_my_join_code() returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (select join_code from player_accounts where user_id = v_user);
end $$;
