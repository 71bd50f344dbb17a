-- Withdraws a recalculation that waits for the next recording; false when none did. Refuses: not authorized.
create or replace function cancel_event_points_recalc(p_tid uuid) returns boolean
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  update event_points set recalc = null where tournament_id = p_tid and recalc is not null;
  return found;
end $$;
