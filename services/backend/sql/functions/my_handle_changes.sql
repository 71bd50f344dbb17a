-- How often the caller may still change their handle, as numbers, and the handles they held. Null without a profile.
create or replace function my_handle_changes() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (
    select jsonb_build_object('handle', account.handle, 'cap', 3, 'used', account.handle_changes,
      'remaining', greatest(0, 3 - account.handle_changes),
      'old_handles', (
        select coalesce(jsonb_agg(handle order by handle), '[]') from player_handles
        where user_id = v_user and handle <> account.handle))
    from player_accounts account
    where user_id = v_user);
end $$;
