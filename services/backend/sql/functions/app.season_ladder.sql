-- Who has how many points in a season.
create or replace function app.season_ladder(p_season uuid, out handle text, out points bigint) returns setof record
language sql stable as $$
  select account_handle, sum(points) from public.points_ledger
  where season_id = p_season and account_handle is not null
  group by account_handle
$$;
