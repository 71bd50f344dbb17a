-- The latest champions of verified events.
create or replace function public_recent() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select jsonb_build_object('rows', coalesce(jsonb_agg(jsonb_build_object('event_id', won.tournament_id,
    'tournament_id', case when app.tournament_published(won.tournament_id) then won.tournament_id end,
    'title', won.event_name, 'org_name', won.org_name, 'event_date', won.event_date,
    'champion_handle', champion.handle, 'champion_name', champion.display_name,
    'champion_avatar', champion.avatar_url, 'champion_aura', champion.aura_color)
      order by won.event_date desc, won.tournament_id), '[]'))
  from (
      select result.*, org.name as org_name
      from career_results result join organizations org on org.id = result.org_id and org.verified
      where result.is_champion and result.event_date is not null
        -- A champion who was corrected later may have left a second row.
        and not exists (
          select from career_results other
          where other.tournament_id = result.tournament_id and other.is_champion and other.user_id < result.user_id)
      order by result.event_date desc, result.tournament_id
      limit 10
    ) won
    join player_accounts champion on champion.user_id = won.user_id
$$;
