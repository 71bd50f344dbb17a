-- Takes a post off the public boards, or puts it back. Refuses: not authorized.
create or replace function admin_set_event_published(p_id uuid, p_published boolean) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update community_events set published = p_published where id = p_id;
  if not found then raise exception 'This event no longer exists.'; end if;
end $$;
