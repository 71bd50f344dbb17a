-- Remembers a phone's push address for the caller, who takes it over from whoever used the phone before. The client
-- reads 'ok'.
create or replace function register_push_device(p_token text, p_build int default null) returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  insert into push_devices (token, user_id, build) values (p_token, v_user, p_build)
  on conflict (token) do update set user_id = excluded.user_id, build = excluded.build, seen_at = now();
  return 'ok';
end $$;
