-- Puts one award of a team event on a player's profile (p_on), or takes it off. When it was not done the client reads
-- the reason: 'no_account', 'older_rules' (a newer console saved it) or 'unverified'. Refuses: not authorized.
create or replace function confirm_team_award(
  p_tournament_id uuid, p_handle text, p_award text, p_value numeric, p_provisional boolean, p_rv int, p_on boolean
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.user_by_handle(p_handle);
  v_reason text;
begin
  perform app.need(app.tournament_staff(p_tournament_id));
  v_reason := case
    when not app.org_verified((select org_id from tournaments where id = p_tournament_id)) then 'unverified'
    when v_user is null then 'no_account'
    when exists (
      select from player_awards
      where tournament_id = p_tournament_id and user_id = v_user and award = p_award and rv > p_rv) then 'older_rules'
  end;
  if v_reason is not null then return jsonb_build_object('ok', false, 'reason', v_reason); end if;

  if p_on then
    insert into player_awards (tournament_id, user_id, award, value, provisional, rv, event_date, team_event)
    select id, v_user, p_award, p_value, coalesce(p_provisional, false), p_rv,
      coalesce((select event_date from team_results where tournament_id = id limit 1), created_at::date), true
    from tournaments
    where id = p_tournament_id
    on conflict (tournament_id, user_id, award) do update
      set value = excluded.value, provisional = excluded.provisional, rv = excluded.rv;
  else
    delete from player_awards where tournament_id = p_tournament_id and user_id = v_user and award = p_award;
  end if;
  return jsonb_build_object('ok', true, 'handle', app.handle_of(v_user));
end $$;
