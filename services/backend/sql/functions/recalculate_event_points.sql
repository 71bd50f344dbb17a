-- Replaces the season points of a finished event and locks them. Without awards the next recording by a desk does it.
-- Refuses: not authorized, and two sentences in which the client looks for "not locked (it has not been finished yet)"
-- and "ended season"; it cuts off what follows " - pass".
create or replace function recalculate_event_points(
  p_tid uuid, p_reason text, p_ended_season boolean, p_awards jsonb default null
) returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need(app.is_admin());
  v_ended text;
begin
  perform from event_points where tournament_id = p_tid for update;
  if not found then raise exception 'This event is not locked (it has not been finished yet).'; end if;
  select string_agg(name, ', ') into v_ended
  from seasons
  where (not active or ends_on < current_date)
    and (id = app.recalculation_season(p_tid)
      or id in (select season_id from points_ledger where tournament_id = p_tid));
  if v_ended is not null and not coalesce(p_ended_season, false) then
    raise exception 'These points are in the ended season % - pass p_ended_season to score it again', v_ended;
  end if;

  if p_awards is null then
    update event_points
    set recalc = jsonb_build_object('requested_at', now(), 'reason', p_reason, 'by', v_user,
      'ended_season', coalesce(p_ended_season, false))
    where tournament_id = p_tid;
    return 'waiting';
  end if;
  perform app.recalculate_points(p_tid, p_awards, p_reason, v_user);
  return 'recalculated';
end $$;
