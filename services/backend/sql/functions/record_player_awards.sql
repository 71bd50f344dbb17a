-- Replaces an event's awards on the players' profiles. When nothing was recorded the client reads the reason: 'behind'
-- (ops are missing here; it sends them and tries again), 'unverified' or 'older_rules'. Refuses: not authorized.
create or replace function record_player_awards(
  p_tournament_id uuid, p_event_date date, p_rows jsonb, p_ops_known int, p_rv int
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_reason text;
begin
  perform app.need(app.tournament_staff(p_tournament_id));
  v_reason := case
    when not app.org_verified((select org_id from tournaments where id = p_tournament_id)) then 'unverified'
    when app.ops_held(p_tournament_id) < p_ops_known then 'behind'
    when exists (select from player_awards where tournament_id = p_tournament_id and rv > p_rv) then 'older_rules'
  end;
  if v_reason is null then
    delete from player_awards where tournament_id = p_tournament_id;
    insert into player_awards (tournament_id, user_id, award, value, provisional, rv, event_date)
    select p_tournament_id, app.user_by_handle(handle), award, value, coalesce(provisional, false), p_rv, p_event_date
    from jsonb_to_recordset(p_rows) as won (handle text, award text, value numeric, provisional boolean)
    where app.user_by_handle(handle) is not null
    on conflict do nothing;
  end if;
  return jsonb_build_object('recorded', v_reason is null, 'reason', v_reason);
end $$;
