-- A community's public page exists while it is verified. Refuses: not authorized.
create or replace function admin_set_org_verified(p_org uuid, p_verified boolean) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update organizations set verified = p_verified where id = p_org;
  if not found then raise exception 'This organization no longer exists.'; end if;
end $$;
