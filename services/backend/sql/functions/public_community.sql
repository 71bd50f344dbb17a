-- A community's page; null while it is not verified.
create or replace function public_community(p_slug text) returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  with community as (
    select * from organizations where slug = p_slug and verified
  ), standing as materialized (
    -- Everybody who belongs, played or scored here.
    select account.*, coalesce(member.status = 'approved', false) as is_member, coalesce(career.events, 0) as events,
      coalesce(career.wins, 0) as wins, coalesce(career.losses, 0) as losses,
      coalesce(career.titles, 0) as titles, coalesce(ledger.points, 0) as points
    from community
      cross join lateral (
        select user_id from community_members where org_id = community.id and status = 'approved'
        union
        select user_id from career_results where org_id = community.id
      ) person
      join player_accounts account on account.user_id = person.user_id
      left join community_members member on member.user_id = person.user_id and member.org_id = community.id
      left join (
        select result.user_id, count(*) as events, sum(wins) as wins, sum(losses) as losses,
          count(*) filter (where is_champion) as titles
        from career_results result join community on community.id = result.org_id
        group by result.user_id
      ) career on career.user_id = person.user_id
      left join (
        select account_handle, sum(points) as points from points_ledger join community on community.id = org_id
        group by account_handle
      ) ledger on ledger.account_handle = account.handle
  )
  select jsonb_build_object(
    'org', jsonb_build_object('id', community.id, 'slug', slug, 'name', name, 'tag', tag, 'accent_color', accent_color,
      'banner_url', banner_url, 'logo_url', logo_url, 'verified', verified,
      'member_count', (select count(*) from standing where is_member), 'location', location, 'bio', bio,
      'facebook_url', facebook_url, 'discord_url', discord_url, 'join_policy', join_policy,
      'sponsor', case when sponsor_name is not null then
        jsonb_build_object('name', sponsor_name, 'logo', sponsor_logo_url) end),
    'followers', (select count(*) from follows where target_type = 'community' and target_id = community.id),
    'events', (
      select coalesce(jsonb_agg(jsonb_build_object('title', title, 'event_date', event_date, 'location', post.location,
        'team_size', team_size, 'status', status, 'tournament_id', tournament_id, 'poster_url', poster_url)
          order by event_date desc nulls last, created_at desc), '[]')
      from community_events post
      where org_id = community.id and published),
    'season', (
      select jsonb_build_object('name', season.name, 'leaderboard', coalesce((
        select jsonb_agg(jsonb_build_object('handle', account.handle, 'name', account.display_name,
          'avatar_url', account.avatar_url, 'aura_color', account.aura_color, 'points', score.points)
            order by score.points desc, account.handle)
        from app.season_ladder(season.id) score join player_accounts account on account.handle = score.handle), '[]'))
      from seasons season
      where season.id = app.shown_season(community.id)),
    'leaderboard', (
      select coalesce(jsonb_agg(jsonb_build_object('handle', handle, 'name', display_name, 'avatar_url', avatar_url,
        'aura_color', aura_color, 'points', points, 'championships', titles, 'wins', wins, 'losses', losses,
        'events', events) order by points desc, titles desc, wins desc, handle), '[]')
      from standing
      where events > 0 or points > 0),
    'members', (
      select coalesce(jsonb_agg(jsonb_build_object('handle', handle, 'display_name', display_name,
        'avatar_url', avatar_url, 'aura_color', aura_color, 'events', events, 'wins', wins, 'losses', losses,
        'points', points) order by events desc, lower(display_name), handle), '[]')
      from standing
      where is_member),
    'rivalries', (
      select coalesce(jsonb_agg(jsonb_build_object('a_handle', a.handle, 'a_name', a.display_name,
        'b_handle', b.handle, 'b_name', b.display_name, 'a_wins', met.a_wins, 'b_wins', met.b_wins,
        'draws', met.draws) order by met.played desc, a.handle, b.handle), '[]')
      from (
          select least(winner, loser) as a, greatest(winner, loser) as b, count(*) as played,
            count(*) filter (where not is_draw and winner < loser) as a_wins,
            count(*) filter (where not is_draw and winner > loser) as b_wins, count(*) filter (where is_draw) as draws
          from match_records
          where org_id = community.id
          group by least(winner, loser), greatest(winner, loser)
          -- Who met once are not rivals yet.
          having count(*) > 1
        ) met
        join player_accounts a on a.user_id = met.a
        join player_accounts b on b.user_id = met.b))
  from community
$$;
