-- Whether an event's season points are recorded, still follow the results (settling) or are locked, and whether a
-- recalculation waits. Refuses: not authorized.
create or replace function event_points_status(p_tid uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.tournament_staff(p_tid));
  return (
    select jsonb_build_object(
      'finished', state.first_awarded_at is not null, 'settling', coalesce(state.locked_from > now(), false),
      'recalc_armed', state.recalc is not null,
      'recalc_ended_season', coalesce((state.recalc ->> 'ended_season')::boolean, false),
      -- Deleting a post never touches the event's points here.
      'post_deleted', false,
      'first_awarded_at', state.first_awarded_at, 'locked_from', state.locked_from,
      'recalc_requested_at', state.recalc -> 'requested_at', 'recalc_reason', state.recalc -> 'reason',
      'last', state.last)
    from tournaments event left join event_points state on state.tournament_id = event.id
    where event.id = p_tid);
end $$;
