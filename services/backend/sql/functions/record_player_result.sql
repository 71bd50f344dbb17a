-- Sends a page that has gone back to the old name on to record_player_result_sb.
create or replace function record_player_result(
  p_handle text, p_tournament_id uuid, p_org_id uuid, p_event_name text, p_event_date date, p_placement int,
  p_wins int, p_losses int, p_is_champion boolean, p_is_runner_up boolean, p_made_cut boolean, p_swiss_king boolean,
  p_king_slayer boolean, p_bird_king boolean, p_spin int, p_over int, p_burst int, p_xtreme int
) returns void
language plpgsql as $$
begin
  raise exception 'kvt_stats_fence' using hint = 'kvt_stats_fence';
end $$;
