-- Changes a team's name or logo; its page keeps its address. The client reads status 'updated', 'name_taken' or
-- 'name_invalid', and the name that holds now. Refuses: not authorized, suspended.
create or replace function team_update(p_team uuid, p_patch jsonb) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_team teams;
  v_name text;
  v_problem text;
begin
  perform app.lock_teams(p_team);
  select * into v_team from teams where id = p_team;
  -- The staff of an official team's community may rename it, no more.
  perform app.need(app.is_admin()
    or v_team.status = 'unofficial' and app.captain_of(p_team) = v_user
    or v_team.status = 'active' and app.is_staff(v_team.registered_org) and not p_patch ? 'logoUrl');
  -- A captain acts as a player, whom a suspension stops.
  if v_team.status = 'unofficial' and not app.is_admin() then perform app.need_team_player(); end if;
  if v_team.status = 'retired' then return jsonb_build_object('status', 'team_retired', 'name', v_team.name); end if;

  if p_patch ? 'name' then
    v_name := btrim(left(app.tidy(p_patch ->> 'name'), 40));
    perform pg_advisory_xact_lock(hashtextextended('team:' || app.fold_team_name(v_name), 0));
    v_problem := app.team_name_problem(coalesce(v_name, ''), p_team);
    if v_problem is not null then return jsonb_build_object('status', v_problem, 'name', v_team.name); end if;
    update teams set name = v_name, name_key = app.fold_team_name(v_name) where id = p_team;
  end if;
  if p_patch ? 'logoUrl' then
    if nullif(p_patch ->> 'logoUrl', '') is not null and not app.own_image(p_patch ->> 'logoUrl') then
      raise exception 'logo_elsewhere: Upload the logo here first.';
    end if;
    update teams set logo_url = nullif(p_patch ->> 'logoUrl', '') where id = p_team;
  end if;
  return jsonb_build_object('status', 'updated', 'name', coalesce(v_name, v_team.name));
end $$;
