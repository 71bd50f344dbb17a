-- Restores a deleted event, without the teams and accounts that are gone meanwhile. Its ops, results and points come
-- from the desk, and count as recorded for the first time.
-- The client reads 'restored', 'lifted' (of an old deletion only the mark was left: the desk also publishes the event
-- again) or 'none' (it was not deleted). Refuses: not authorized.
create or replace function undelete_tournament(p_id uuid) returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_org uuid := (select org_id from deleted_tournaments where id = p_id);
  v_mark deleted_tournaments;
begin
  perform app.need_user();
  if v_org is null then return 'none'; end if;
  perform app.need(app.is_staff(v_org));
  perform app.lock_event(p_id);
  delete from deleted_tournaments where id = p_id returning * into v_mark;
  if not found then return 'none'; end if;
  if v_mark.kept is null then return 'lifted'; end if;

  insert into tournaments (id, org_id, name, status, format, scoring_rules, tiebreaker_chain, public_slug, season_id,
    created_at)
  select id, org_id, name, status, format, scoring_rules, tiebreaker_chain, public_slug,
    (select season.id from seasons season where season.id = season_id), created_at
  from jsonb_populate_record(null::tournaments, v_mark.kept -> 'event');
  insert into team_events (tournament_id, ranked) select p_id, false where (v_mark.kept -> 'practice')::boolean;
  insert into team_links (tournament_id, entry_id, team_id)
  select tournament_id, entry_id, team_id
  from jsonb_populate_recordset(null::team_links, v_mark.kept -> 'links')
  where team_id in (select id from teams);
  insert into player_awards (tournament_id, user_id, award, value, provisional, rv, event_date, team_event)
  select tournament_id, user_id, award, value, provisional, rv, event_date, team_event
  from jsonb_populate_recordset(null::player_awards, v_mark.kept -> 'awards')
  -- A profile that was made anew begins without awards.
  where user_id in (select user_id from player_accounts where created_at <= v_mark.deleted_at);
  return 'restored';
end $$;
