create or replace function notify_unread_count() returns int
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (select count(*) from notifications where user_id = v_user and not read);
end $$;
