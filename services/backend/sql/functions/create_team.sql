-- Makes a team with the caller as captain; members with a handle are invited, names alone join at once.
-- The client reads status 'created', 'name_taken' or 'name_invalid'.
-- Refuses: on_team: <team> (again with p_override), create_limit, suspended.
create or replace function create_team(
  p_name text, p_logo_url text, p_home_org uuid, p_members jsonb, p_override boolean, p_admin_direct boolean,
  p_official boolean, p_team_size int default 3
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_made jsonb;
  v_team uuid;
begin
  if p_admin_direct or p_official then perform app.need(app.is_admin()); end if;
  v_made := app.create_team(p_name, p_team_size, p_members, p_override, coalesce(p_admin_direct, false));
  v_team := v_made #>> '{team,id}';
  if v_team is null then return v_made; end if;
  update teams set
    logo_url = case when app.own_image(p_logo_url) then p_logo_url end,
    home_org = (select id from organizations where id = p_home_org),
    status = case when p_official then 'active' else status end,
    registered_org = case when p_official then (select id from organizations where id = p_home_org) end
  where id = v_team;
  return v_made || jsonb_build_object('team', (select app.team_ref(team) from teams team where id = v_team));
end $$;
