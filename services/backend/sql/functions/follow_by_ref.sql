-- Follows a player or a community; a player is told, once.
create or replace function follow_by_ref(p_type text, p_ref text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_target uuid := app.follow_target(p_type, p_ref);
begin
  if v_target is null then raise exception 'There is nobody to follow under this name.'; end if;
  insert into follows (user_id, target_type, target_id) values (v_user, p_type, v_target) on conflict do nothing;
  if found and p_type = 'player' then
    perform app.notify(v_target, 'follow', '{}', '/@' || app.handle_of(v_user), v_user,
      'follow:' || v_user || ':' || v_target);
  end if;
end $$;
