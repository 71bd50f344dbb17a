-- The matches of an event between players with accounts, always all of them: one that is no longer sent goes away. Of a
-- draw the winner is side A. An unverified community's events leave none. Refuses: not authorized.
create or replace function record_match_records_sb(
  p_org uuid, p_tournament_id uuid, p_season_id uuid, p_matches jsonb
) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_own_event(p_org, p_tournament_id, p_season_id);
  if not app.org_verified(p_org) then return; end if;
  delete from match_records
  where tournament_id = p_tournament_id
    and match_id not in (select match ->> 'matchId' from jsonb_array_elements(p_matches) match);
  insert into match_records (tournament_id, match_id, org_id, season_id, winner, loser, is_draw, stage, winner_deck,
    loser_deck, played_at)
  -- The matches come in the order they were played; a record keeps the time it was first given.
  select p_tournament_id, match ->> 'matchId', p_org, p_season_id, winner, loser,
    coalesce((match ->> 'isDraw')::boolean, false), match ->> 'stage', match -> 'winnerDeck', match -> 'loserDeck',
    now() + nr * interval '1 microsecond'
  from jsonb_array_elements(p_matches) with ordinality list (match, nr)
    cross join lateral app.user_by_handle(match ->> 'winnerHandle') winner
    cross join lateral app.user_by_handle(match ->> 'loserHandle') loser
  where winner is not null and loser is not null
  on conflict (tournament_id, match_id) do update set
    season_id = excluded.season_id, winner = excluded.winner, loser = excluded.loser, is_draw = excluded.is_draw,
    stage = excluded.stage, winner_deck = excluded.winner_deck, loser_deck = excluded.loser_deck;
end $$;
