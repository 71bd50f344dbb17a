-- A board of the year's verified events, the best first: 'ladder', 'events', 'teams', or a way to finish ('xtreme',
-- 'over', 'burst', 'spin').
create or replace function public_leaderboard(p_metric text) returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select jsonb_build_object('metric', p_metric, 'rows', coalesce(case p_metric
    when 'ladder' then (
      select jsonb_agg(jsonb_build_object('handle', account.handle, 'name', account.display_name,
        'avatar_url', account.avatar_url, 'aura_color', account.aura_color, 'points', place.points,
        'events', place.events, 'titles', place.titles, 'provisional', false)
          order by place.points desc, place.titles desc, account.handle)
      from ladder place join player_accounts account on account.user_id = place.user_id
      where place.year = extract(year from current_date)::int)
    when 'teams' then app.team_ladder()
    else (
      select jsonb_agg(jsonb_build_object('handle', account.handle, 'name', account.display_name,
        'avatar_url', account.avatar_url, 'aura_color', account.aura_color, 'points', score.points,
        'events', score.events) order by score.points desc, account.handle)
      from (
          select result.user_id, count(*) as events, case p_metric
              when 'events' then count(*) when 'xtreme' then sum(xtreme) when 'over' then sum(over)
              when 'burst' then sum(burst) when 'spin' then sum(spin) end as points
          from career_results result join organizations org on org.id = result.org_id and org.verified
          where result.event_date >= date_trunc('year', current_date)
            and result.event_date < date_trunc('year', current_date) + interval '1 year'
          group by result.user_id
        ) score
        join player_accounts account on account.user_id = score.user_id
      where score.points > 0)
    end, '[]'))
$$;
