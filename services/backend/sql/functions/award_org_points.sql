-- Sends a page that has gone back to the old name on to award_org_points_sb.
create or replace function award_org_points(
  p_org uuid, p_tournament_id uuid, p_awards jsonb, p_season_id uuid default null
) returns void
language plpgsql as $$
begin
  raise exception 'kvt_stats_fence' using hint = 'kvt_stats_fence';
end $$;
