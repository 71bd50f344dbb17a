-- Recalculations of season points that wait for a desk to record the event. Refuses: not authorized.
create or replace function admin_points_recalcs_waiting() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  return (
    select coalesce(jsonb_agg(jsonb_build_object('tournament_id', event.id, 'event_name', event.name,
      'org_name', org.name, 'requested_at', state.recalc -> 'requested_at', 'reason', state.recalc -> 'reason',
      'ended_season', state.recalc -> 'ended_season') order by state.recalc ->> 'requested_at'), '[]')
    from event_points state
      join tournaments event on event.id = state.tournament_id
      join organizations org on org.id = event.org_id
    where state.recalc is not null);
end $$;
