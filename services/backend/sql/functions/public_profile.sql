-- A player's public page, found by old handles too; null for nobody.
create or replace function public_profile(p_handle text) returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select app.person(me) || jsonb_build_object(
    'tagline', me.tagline, 'banner_url', me.banner_url, 'signature_combo', me.signature_combo, 'tags', me.tags,
    'community', (
      select jsonb_build_object('tag', org.tag, 'name', org.name, 'accent', org.accent_color)
      from community_members member join organizations org on org.id = member.org_id
      where member.user_id = me.user_id and member.status = 'approved'),
    'followers', (select count(*) from follows where target_type = 'player' and target_id = me.user_id),
    'stats', (
      select jsonb_build_object('events', count(*), 'wins', coalesce(sum(wins), 0), 'losses', coalesce(sum(losses), 0),
        'winRate', coalesce(round(sum(wins)::numeric / nullif(sum(wins) + sum(losses), 0), 4), 0),
        'championships', count(*) filter (where is_champion), 'bestPlacement', min(placement),
        'runnerUps', count(*) filter (where is_runner_up), 'thirds', count(*) filter (where placement = 3),
        'topCuts', count(*) filter (where made_cut), 'swissKings', count(*) filter (where swiss_king),
        'kingSlayers', count(*) filter (where king_slayer), 'birdKings', count(*) filter (where bird_king),
        'spinFinishes', coalesce(sum(spin), 0), 'overFinishes', coalesce(sum(over), 0),
        'burstFinishes', coalesce(sum(burst), 0), 'xtremeFinishes', coalesce(sum(xtreme), 0))
      from career_results
      where user_id = me.user_id),
    'ladder', (
      select jsonb_build_object('points', mine.points, 'provisional', false, 'events', mine.events,
        'titles', mine.titles, 'rank', (
          -- The line on the board, which puts players of equal points one below the other.
          select count(*) from ladder other join player_accounts rival on rival.user_id = other.user_id
          where other.year = mine.year and other.points >= mine.points
            and (-other.points, -other.titles, rival.handle) <= (-mine.points, -mine.titles, me.handle)))
      from ladder mine
      where mine.user_id = me.user_id and mine.year = extract(year from current_date)::int),
    'results', (
      select coalesce(jsonb_agg(jsonb_build_object('tournament_id', result.tournament_id,
        'event_name', result.event_name, 'event_date', result.event_date, 'org_name', org.name,
        'location', coalesce((
          select post.location from community_events post
          where post.tournament_id = result.tournament_id and post.published and post.location is not null
          order by post.created_at limit 1), org.location),
        'placement', result.placement, 'is_champion', result.is_champion, 'is_runner_up', result.is_runner_up,
        'made_cut', result.made_cut, 'swiss_king', result.swiss_king, 'king_slayer', result.king_slayer,
        'bird_king', result.bird_king, 'wins', result.wins, 'losses', result.losses,
        'awards', (
          select coalesce(jsonb_agg(jsonb_build_object('k', won.award, 'p', won.provisional) order by won.award), '[]')
          from player_awards won
          where won.user_id = me.user_id and won.tournament_id = result.tournament_id and not won.team_event))
        order by result.event_date desc nulls last, result.tournament_id), '[]')
      from career_results result join organizations org on org.id = result.org_id
      where result.user_id = me.user_id),
    'other_awards', (
      select coalesce(jsonb_agg(jsonb_build_object('t', event.id, 'e', event.name, 'd', won.event_date, 'k', won.award,
        'p', won.provisional) order by won.event_date desc nulls last, event.id, won.award), '[]')
      from player_awards won join tournaments event on event.id = won.tournament_id
      where won.user_id = me.user_id and won.team_event),
    'decks', (
      select coalesce(jsonb_agg(app.deck(deck)
        || jsonb_build_object('likes', (select count(*) from deck_likes where deck_id = deck.id))
          order by deck.created_at, deck.id), '[]')
      from decks deck
      where deck.user_id = me.user_id and deck.is_public))
    || (
      with mine as materialized (
        select record.*, case when is_draw then 'draw' when winner = me.user_id then 'win' else 'loss' end as result,
          case when winner = me.user_id then loser else winner end as opponent,
          case when winner = me.user_id then winner_deck else loser_deck end as my_deck,
          case when winner = me.user_id then loser_deck else winner_deck end as opponent_deck
        from match_records record
        where winner = me.user_id or loser = me.user_id
      )
      select jsonb_build_object(
        'rivals', (
          select coalesce(jsonb_agg(app.person(rival) || jsonb_build_object('wins', wins, 'losses', losses,
            'draws', draws, 'played', played, 'last_played', last_played)
              order by played desc, last_played desc, rival.handle), '[]')
          from (
              select opponent, count(*) as played, count(*) filter (where result = 'win') as wins,
                count(*) filter (where result = 'loss') as losses, count(*) filter (where result = 'draw') as draws,
                max(played_at) as last_played
              from mine
              group by opponent
            ) met
            join player_accounts rival on rival.user_id = met.opponent),
        'matches', (
          select coalesce(jsonb_agg(jsonb_build_object('result', mine.result, 'opponent_handle', opponent.handle,
            'opponent_name', opponent.display_name, 'opponent_avatar', opponent.avatar_url,
            'opponent_aura', opponent.aura_color, 'event_name', event.name, 'stage', mine.stage,
            'played_at', mine.played_at, 'my_deck', coalesce(mine.my_deck, '[]'),
            'opponent_deck', coalesce(mine.opponent_deck, '[]')) order by mine.played_at desc), '[]')
          from mine
            join player_accounts opponent on opponent.user_id = mine.opponent
            join tournaments event on event.id = mine.tournament_id)))
  from player_accounts me
  where me.user_id = app.user_by_handle(p_handle)
$$;
