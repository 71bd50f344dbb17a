-- Saves the whole scheme, fields that this server does not know included. Refuses: not authorized.
create or replace function admin_set_global_points_scheme(p_scheme jsonb) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update site_config set points_scheme = p_scheme where id = 1;
end $$;
