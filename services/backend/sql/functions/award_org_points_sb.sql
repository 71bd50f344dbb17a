-- Records the season points of a finished event. They follow the results for 12 hours after the first recording, then
-- they are locked: a call changes nothing any more and still succeeds, since desks record an event again and again.
-- Where an administrator has set up a recalculation, the next call carries it out. Refuses: not authorized.
create or replace function award_org_points_sb(
  p_org uuid, p_tournament_id uuid, p_awards jsonb, p_season_id uuid default null
) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_lock event_points;
begin
  perform app.need_own_event(p_org, p_tournament_id, p_season_id);
  insert into event_points (tournament_id, first_awarded_at, locked_from)
  values (p_tournament_id, now(), now() + interval '12 hours')
  on conflict (tournament_id) do nothing;
  select * into v_lock from event_points where tournament_id = p_tournament_id for update;
  if v_lock.recalc is not null then
    perform app.recalculate_points(p_tournament_id, p_awards, v_lock.recalc ->> 'reason',
      (v_lock.recalc ->> 'by')::uuid);
  elsif v_lock.locked_from > now() then
    perform app.put_points(p_tournament_id, p_awards, p_season_id);
  end if;
end $$;
