-- Closes sign-up of a post, for players and teams alike, or opens it again, also after round 1 closed it.
-- Answers like prereg_desk_status. Refuses: not authorized.
create or replace function set_prereg_lock(p_event uuid, p_locked boolean) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.event_staff(p_event));
  update community_events
  set prereg_locked_at = case when p_locked then coalesce(prereg_locked_at, now()) end,
    prereg_closed_at = case when p_locked then prereg_closed_at end
  where id = p_event;
  return app.prereg_status(p_event);
end $$;
