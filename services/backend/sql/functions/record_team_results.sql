-- Replaces a crowned team event's results. They follow the desk for 12 hours after the first recording, then they are
-- locked. When nothing was recorded the client reads locked, then the reason: 'unverified' is final; after 'behind'
-- (ops are missing here) and 'champion_mismatch' (no op crowned that champion) it sends its ops and tries again.
-- Refuses: not authorized, unknown event.
create or replace function record_team_results(
  p_tournament_id uuid, p_rows jsonb, p_team_size int, p_event_date date, p_ops_known int
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_state team_events;
  v_reason text;
begin
  perform app.need_known_event(p_tournament_id);
  perform app.lock_event(p_tournament_id);
  v_reason := case
    when not app.org_verified((select org_id from tournaments where id = p_tournament_id)) then 'unverified'
    when app.team_results_locked(p_tournament_id) then 'locked'
    when app.ops_held(p_tournament_id) < p_ops_known then 'behind'
    when not exists (
      select from jsonb_array_elements(p_rows) item
      where (item ->> 'isChampion')::boolean and item ->> 'entryId' = any (app.crowned(p_tournament_id)))
      then 'champion_mismatch'
  end;
  if v_reason is null then
    insert into team_events (tournament_id, first_recorded_at, locked_from)
    values (p_tournament_id, now(), now() + interval '12 hours')
    on conflict (tournament_id) do update set
      first_recorded_at = coalesce(team_events.first_recorded_at, excluded.first_recorded_at),
      locked_from = coalesce(team_events.locked_from, excluded.locked_from);
    delete from team_results where tournament_id = p_tournament_id;
    insert into team_results (tournament_id, entry_id, name, placement, match_wins, match_losses, board_diff, made_cut,
      is_champion, is_runner_up, withdrawn, roster, team_size, event_date)
    select p_tournament_id, "entryId", left(name, 80), placement, coalesce("matchWins", 0), coalesce("matchLosses", 0),
      coalesce("boardDiff", 0), coalesce("madeCut", false), coalesce("isChampion", false),
      coalesce("isRunnerUp", false), coalesce(withdrawn, false), coalesce(roster, '[]'), p_team_size, p_event_date
    from jsonb_to_recordset(p_rows) as item ("entryId" text, name text, placement int, "matchWins" int,
      "matchLosses" int, "boardDiff" int, "madeCut" boolean, "isChampion" boolean, "isRunnerUp" boolean,
      withdrawn boolean, roster jsonb);
  end if;
  select * into v_state from team_events where tournament_id = p_tournament_id;
  return jsonb_build_object('recorded', v_reason is null, 'locked', coalesce(v_reason = 'locked', false),
    'settling', coalesce(v_state.locked_from > now(), false), 'ranked', coalesce(v_state.ranked, true),
    'rows', (select count(*) from team_results where tournament_id = p_tournament_id),
    'linked', (
      select count(*) from team_results join team_links using (tournament_id, entry_id)
      where tournament_id = p_tournament_id),
    'locked_from', v_state.locked_from, 'reason', nullif(v_reason, 'locked'));
end $$;
