-- Removes a tag from the list; players keep its slug. Refuses: not authorized.
create or replace function admin_delete_tag_def(p_slug text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  delete from tag_defs where slug = p_slug;
end $$;
