-- Sets the community that a team plays for; without one it follows from the team again. The client reads status 'ok',
-- 'org_not_found', 'org_not_verified' or 'team_retired', and what holds now. Refuses: not authorized.
create or replace function set_team_plays_for(p_team uuid, p_org text default null) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_org organizations;
  v_status text;
begin
  perform app.need(app.is_admin());
  select * into v_org from organizations where slug = p_org;
  v_status := case
    when not exists (select from teams where id = p_team and status <> 'retired') then 'team_retired'
    when p_org is not null and v_org.id is null then 'org_not_found'
    when p_org is not null and not v_org.verified then 'org_not_verified'
    else 'ok'
  end;
  if v_status = 'ok' then update teams set plays_for_org = v_org.id where id = p_team; end if;
  return jsonb_build_object('status', v_status, 'plays_for', app.plays_for(p_team));
end $$;
