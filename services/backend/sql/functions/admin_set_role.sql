-- Refuses: not authorized.
create or replace function admin_set_role(p_user_id uuid, p_role text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  insert into profiles (user_id, role) values (p_user_id, p_role)
  on conflict (user_id) do update set role = excluded.role;
end $$;
