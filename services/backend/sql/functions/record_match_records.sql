-- Sends a page that has gone back to the old name on to record_match_records_sb.
create or replace function record_match_records(
  p_org uuid, p_tournament_id uuid, p_season_id uuid, p_matches jsonb
) returns void
language plpgsql as $$
begin
  raise exception 'kvt_stats_fence' using hint = 'kvt_stats_fence';
end $$;
