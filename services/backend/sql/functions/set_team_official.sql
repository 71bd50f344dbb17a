-- Makes a player team official, with its page, players and results. The client reads 'official' or 'already_official'.
-- Refuses: not authorized, unknown event, not_linked: <sentence>, needs_request: <sentence>.
create or replace function set_team_official(p_team uuid, p_tournament_id uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_org uuid;
  v_team teams;
begin
  perform app.need_known_event(p_tournament_id);
  perform app.need(app.can_edit_teams(p_tournament_id));
  perform app.lock_teams(p_team);
  select * into v_team from teams where id = p_team;
  if v_team.status = 'active' then return jsonb_build_object('status', 'already_official'); end if;
  if v_team.status = 'retired' or not exists (
    select from team_links where tournament_id = p_tournament_id and team_id = p_team) then
    raise exception 'not_linked: Link the team to its entry here first.';
  end if;
  select org_id into v_org from tournaments where id = p_tournament_id;
  if v_team.official_request_org is distinct from v_org then
    raise exception 'needs_request: The team''s captain must ask your community first, on the team''s page.';
  end if;
  update teams set status = 'active', registered_org = v_org, official_request_org = null where id = p_team;
  return jsonb_build_object('status', 'official');
end $$;
