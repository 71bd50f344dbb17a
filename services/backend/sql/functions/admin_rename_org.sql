-- Renames an organization; its page keeps its address. Refuses: not authorized.
create or replace function admin_rename_org(p_org uuid, p_name text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  if coalesce(app.tidy(p_name), '') = '' then raise exception 'The organization needs a name.'; end if;
  update organizations set name = app.tidy(p_name) where id = p_org;
  if not found then raise exception 'This organization no longer exists.'; end if;
end $$;
