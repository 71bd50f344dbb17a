-- Lets a team event's results follow the desk again for some hours; returns when they lock. Refuses: not authorized.
create or replace function admin_reopen_team_results(p_tournament_id uuid, p_hours int, p_reason text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_locked_from timestamptz;
begin
  perform app.need(app.is_admin());
  update team_events set locked_from = now() + make_interval(hours => greatest(p_hours, 1)), reopen_reason = p_reason
  where tournament_id = p_tournament_id and first_recorded_at is not null
  returning locked_from into v_locked_from;
  if not found then raise exception 'This event has no results yet.'; end if;
  return jsonb_build_object('locked_from', v_locked_from);
end $$;
