-- Deletes a post with its sign-ups; the event that it announced stays. Refuses: not authorized.
create or replace function admin_delete_event(p_id uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  delete from community_events where id = p_id;
end $$;
