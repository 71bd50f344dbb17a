create or replace function mark_notifications_read() returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  update notifications set read = true where user_id = v_user and not read;
end $$;
