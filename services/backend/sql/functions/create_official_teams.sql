-- Makes official teams from entries of an event and links them. The client reads a status for each: 'created' with the
-- team, its warnings and the accounts that were found; 'already_linked'; 'name_taken' with the team that has the name;
-- 'name_taken_in_event' (another entry here has it); 'invalid' with a reason, in which it looks for "name needs".
-- Refuses: not authorized, unknown event.
create or replace function create_official_teams(p_tournament_id uuid, p_teams jsonb) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_item jsonb;
  v_entry text;
  v_name text;
  v_taken teams;
  v_id uuid;
  v_logo text;
  v_warnings jsonb;
  v_result jsonb;
  v_results jsonb := '[]';
begin
  perform app.need_known_event(p_tournament_id);
  perform app.need(app.can_edit_teams(p_tournament_id));
  for v_item in select value from jsonb_array_elements(p_teams) limit 128 loop
    v_entry := v_item ->> 'entryId';
    v_name := app.official_name(v_item ->> 'name');
    perform pg_advisory_xact_lock(hashtextextended('team:' || app.fold_team_name(v_name), 0));
    select * into v_taken from teams where name_key = app.fold_team_name(v_name) and status <> 'retired';
    if exists (select from team_links where tournament_id = p_tournament_id and entry_id = v_entry) then
      v_result := jsonb_build_object('status', 'already_linked');
    elsif coalesce(length(app.fold_team_name(v_name)), 0) < 2 then
      v_result := jsonb_build_object('status', 'invalid',
        'reason', 'An official name needs at least 2 letters or digits.');
    elsif exists (select from team_links where tournament_id = p_tournament_id and team_id = v_taken.id) then
      v_result := jsonb_build_object('status', 'name_taken_in_event');
    elsif v_taken.id is not null then
      v_result := jsonb_build_object('status', 'name_taken', 'team', app.saved_team(v_taken));
    else
      v_id := gen_random_uuid();
      v_logo := nullif(v_item ->> 'logoUrl', '');
      insert into teams (id, slug, name, name_key, logo_url, status, team_size, registered_org)
      select v_id, app.team_slug(v_name, v_id), v_name, app.fold_team_name(v_name),
        case when app.own_image(v_logo) then v_logo end, 'active',
        coalesce((select max(team_size) from community_events where tournament_id = event.id), 3), event.org_id
      from tournaments event
      where event.id = p_tournament_id;
      v_warnings := app.save_roster(v_id, coalesce(v_item -> 'members', '[]'));
      if v_name <> left(app.tidy(v_item ->> 'name'), 40) then
        v_warnings := v_warnings || jsonb_build_object('code', 'symbols_removed', 'name', v_name);
      end if;
      if v_logo is not null and not app.own_image(v_logo) then
        v_warnings := v_warnings || jsonb_build_object('code', 'logo_dropped');
      end if;
      perform app.link_team(p_tournament_id, v_entry, v_id);
      v_result := jsonb_build_object('status', 'created', 'team', jsonb_build_object('id', v_id, 'name', v_name),
        'warnings', v_warnings, 'members', (
          select coalesce(jsonb_agg(member - 'role'), '[]') from jsonb_array_elements(app.roster_of(v_id)) member
          where member ->> 'handle' is not null));
    end if;
    v_results := v_results
      || (jsonb_build_object('entryId', v_entry, 'name', v_name, 'team', null, 'reason', null, 'warnings', '[]'::jsonb,
        'members', '[]'::jsonb) || v_result);
  end loop;
  return jsonb_build_object('results', v_results);
end $$;
