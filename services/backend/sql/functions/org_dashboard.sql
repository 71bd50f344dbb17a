-- A community's counts and all its posts: what runs, then what comes next, then those without a date, then what was, the
-- latest first. Null for an organization that is gone.
-- Refuses: not authorized.
create or replace function org_dashboard(p_org uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_staff(p_org));
  if not exists (select from organizations where id = p_org) then return null; end if;
  return (
    with posts as (
      select post.event_date, post.created_at, post.status, going.count as going,
        case
          when post.status = 'live' then 0
          -- Yesterday's may still be on, somewhere in the world.
          when post.status = 'upcoming' and post.event_date >= current_date - 1 then 1
          when post.status = 'upcoming' and post.event_date is null then 2
          else 3
        end as place,
        jsonb_build_object('id', post.id, 'title', post.title, 'event_date', post.event_date, 'location', post.location,
          'status', post.status, 'published', post.published, 'tournament_id', post.tournament_id,
          'going_count', going.count)
        || case when post.team_size is null then '{}' else jsonb_build_object('team_size', post.team_size,
          'teams_count', teams.count, 'teams_ready', teams.ready) end as item
      from community_events post
        cross join lateral (
          select count(*) from event_registrations where event_id = post.id and dropped_at is null) going
        cross join lateral (
          select count(*), count(*) filter (where (app.team_counts(post.id, team_id) ->> 'complete')::boolean) as ready
          from team_registrations
          where event_id = post.id) teams
      where post.org_id = p_org
    )
    select jsonb_build_object(
      'events', (select count(*) from tournaments where org_id = p_org and app.round1(id)),
      'players', (select count(distinct user_id) from career_results where org_id = p_org),
      'upcoming', count(*) filter (where status = 'upcoming'),
      'rsvps', coalesce(sum(going), 0),
      'events_list', coalesce(jsonb_agg(item
        order by place, case place when 1 then event_date end, event_date desc nulls last, created_at desc), '[]'))
    from posts);
end $$;
