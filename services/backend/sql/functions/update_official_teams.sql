-- Gives official teams the roster, and if sent the logo and name, of their entry; past events keep what they had. For
-- administrators and the staff of the community that registered the team. The client reads a status for each:
-- 'updated', 'unchanged', 'name_taken', 'not_authorized', or another with its reason.
create or replace function update_official_teams(p_items jsonb) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_item jsonb;
  v_team teams;
  v_new teams;
  v_before jsonb;
  v_warnings jsonb;
  v_status text;
  v_results jsonb := '[]';
begin
  perform app.need_user();
  for v_item in select value from jsonb_array_elements(p_items) limit 128 loop
    select * into v_team from teams where id = (v_item ->> 'teamId')::uuid;
    v_new := v_team;
    v_warnings := '[]';
    if nullif(v_item ->> 'name', '') is not null then
      v_new.name := app.official_name(v_item ->> 'name');
      v_new.name_key := app.fold_team_name(v_new.name);
      perform pg_advisory_xact_lock(hashtextextended('team:' || v_new.name_key, 0));
    end if;
    v_status := case
      when not (app.is_admin() or v_team.status = 'active' and app.is_staff(v_team.registered_org)) is true
        then 'not_authorized'
      when v_team.status is distinct from 'active' then 'team_not_active'
      else app.team_name_problem(v_new.name, v_team.id)
    end;
    if v_status is null then
      v_before := app.roster_of(v_team.id);
      if app.own_image(v_item ->> 'logoUrl') then
        v_new.logo_url := v_item ->> 'logoUrl';
      elsif nullif(v_item ->> 'logoUrl', '') is not null then
        v_warnings := v_warnings || jsonb_build_object('code', 'logo_dropped');
      end if;
      update teams set name = v_new.name, name_key = v_new.name_key, logo_url = v_new.logo_url where id = v_team.id;
      v_warnings := v_warnings || app.save_roster(v_team.id, coalesce(v_item -> 'members', '[]'));
      v_status := case when v_new = v_team and app.roster_of(v_team.id) = v_before then 'unchanged' else 'updated' end;
    end if;
    v_results := v_results || jsonb_build_object('status', v_status, 'warnings', v_warnings, 'reason', case v_status
      when 'team_not_active' then 'This is not an official team any more.'
      when 'name_invalid' then 'An official name needs at least 2 letters or digits.' end);
  end loop;
  return jsonb_build_object('results', v_results);
end $$;
