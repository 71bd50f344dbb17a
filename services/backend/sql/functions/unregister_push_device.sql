create or replace function unregister_push_device(p_token text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  delete from push_devices where token = p_token and user_id = v_user;
end $$;
