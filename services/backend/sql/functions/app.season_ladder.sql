-- Who has how many points in a season.
create or replace function app.season_ladder(
  p_season uuid, out handle text, out display_name text, out avatar_url text, out aura_color text, out points bigint
) returns setof record
language sql stable as $$
  select account.handle, account.display_name, account.avatar_url, account.aura_color, score.points
  from (
      select account_handle, sum(points) as points from public.points_ledger where season_id = p_season
      group by account_handle
    ) score
    join public.player_accounts account on account.handle = score.account_handle
$$;
