-- The awards of a team event that stand on players' profiles: h handle, k award, v value, p provisional.
-- Refuses: not authorized.
create or replace function event_team_awards(p_tournament_id uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.tournament_staff(p_tournament_id));
  return jsonb_build_object(
    'verified', app.org_verified((select org_id from tournaments where id = p_tournament_id)),
    'rows', (
      select coalesce(jsonb_agg(jsonb_build_object('h', account.handle, 'k', won.award, 'v', won.value,
        'p', won.provisional) order by won.award, account.handle), '[]')
      from player_awards won join player_accounts account on account.user_id = won.user_id
      where won.tournament_id = p_tournament_id));
end $$;
