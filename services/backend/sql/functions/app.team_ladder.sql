-- The yearly board of official teams. The size of an event is the number of teams that played a match.
create or replace function app.team_ladder() returns jsonb
language sql stable as $$
  with result as (
    select team_results.*,
      (count(*) filter (where match_wins + match_losses > 0) over (partition by tournament_id))::int as field
    from public.team_results
      join public.tournaments event on event.id = tournament_id
      join public.organizations org on org.id = event.org_id and org.verified
      left join public.team_events state using (tournament_id)
    where coalesce(state.ranked, true) and event_date >= date_trunc('year', current_date)
      and event_date < date_trunc('year', current_date) + interval '1 year'
  )
  select jsonb_agg(jsonb_build_object('slug', team.slug, 'name', team.name, 'logo_url', app.team_logo(team),
    'community_name', app.plays_for(team.id) -> 'name', 'events', score.events, 'titles', score.titles,
    'points', score.points) order by score.points desc, score.titles desc, lower(team.name))
  from (
      select link.team_id, count(*) as events, count(*) filter (where result.is_champion) as titles,
        app.best_eight(array_agg(app.place_points(result.field, result.placement)
          + app.win_points(result.field, result.match_wins))) as points
      from result join public.team_links link using (tournament_id, entry_id)
      group by link.team_id
    ) score
    join public.teams team on team.id = score.team_id and team.status = 'active'
$$;
