-- Whether the event counts for the yearly board of teams; a practice event is saved all the same.
-- Refuses: not authorized, unknown event.
create or replace function set_team_event_ranked(p_tournament_id uuid, p_ranked boolean) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_known_event(p_tournament_id);
  perform app.need(app.can_edit_teams(p_tournament_id));
  insert into team_events (tournament_id, ranked) values (p_tournament_id, p_ranked)
  on conflict (tournament_id) do update set ranked = excluded.ranked;
end $$;
