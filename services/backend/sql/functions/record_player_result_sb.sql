-- One player's career row of an event; sent again, it is replaced. An unverified community's events leave none, and an
-- unknown handle is passed over, both without a word. Refuses: not authorized.
create or replace function record_player_result_sb(
  p_handle text, p_tournament_id uuid, p_org_id uuid, p_event_name text, p_event_date date, p_placement int,
  p_wins int, p_losses int, p_is_champion boolean, p_is_runner_up boolean, p_made_cut boolean, p_swiss_king boolean,
  p_king_slayer boolean, p_bird_king boolean, p_spin int, p_over int, p_burst int, p_xtreme int
) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.user_by_handle(p_handle);
begin
  perform app.need_own_event(p_org_id, p_tournament_id);
  if v_user is null or not app.org_verified(p_org_id) then return; end if;
  insert into career_results (tournament_id, user_id, org_id, event_name, event_date, placement, wins, losses,
    is_champion, is_runner_up, made_cut, swiss_king, king_slayer, bird_king, spin, over, burst, xtreme, field)
  values (p_tournament_id, v_user, p_org_id, p_event_name, p_event_date, p_placement, p_wins, p_losses,
    p_is_champion, p_is_runner_up, p_made_cut, p_swiss_king, p_king_slayer, p_bird_king, p_spin, p_over, p_burst,
    p_xtreme, app.field(p_tournament_id))
  on conflict (tournament_id, user_id) do update set
    event_name = excluded.event_name, event_date = excluded.event_date, placement = excluded.placement,
    wins = excluded.wins, losses = excluded.losses, is_champion = excluded.is_champion,
    is_runner_up = excluded.is_runner_up, made_cut = excluded.made_cut, swiss_king = excluded.swiss_king,
    king_slayer = excluded.king_slayer, bird_king = excluded.bird_king, spin = excluded.spin, over = excluded.over,
    burst = excluded.burst, xtreme = excluded.xtreme, field = excluded.field;
end $$;
