-- The official teams of an event's entries, and what the caller may change. Refuses: not authorized; unknown event, on
-- which the desk uploads the event and asks again.
create or replace function team_event_status(p_tournament_id uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_known_event(p_tournament_id);
  return (
    select jsonb_build_object(
      'links', (
        select coalesce(jsonb_agg(jsonb_build_object('entryId', link.entry_id, 'team', app.team_ref(team)
          || jsonb_build_object('members', app.roster_of(team.id), 'plays_for', app.plays_for(team.id)))
            order by link.entry_id), '[]')
        from team_links link join teams team on team.id = link.team_id
        where link.tournament_id = event.id),
      'can_edit', app.can_edit_teams(event.id), 'verified', app.org_verified(event.org_id),
      'locked', app.team_results_locked(event.id), 'is_admin', app.is_admin(), 'ranked', coalesce(state.ranked, true),
      'recorded', case when state.first_recorded_at is not null then
        jsonb_build_object('settling', state.locked_from > now(), 'locked_from', state.locked_from) end)
    from tournaments event left join team_events state on state.tournament_id = event.id
    where event.id = p_tournament_id);
end $$;
