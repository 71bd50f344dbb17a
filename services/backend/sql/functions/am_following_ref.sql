create or replace function am_following_ref(p_type text, p_ref text) returns boolean
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return exists (
    select from follows
    where user_id = v_user and target_type = p_type and target_id = app.follow_target(p_type, p_ref));
end $$;
