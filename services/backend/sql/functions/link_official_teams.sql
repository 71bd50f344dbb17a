-- Says which saved team an entry is; without a team the link goes, and the event's result with it. The client reads a
-- status for each: 'linked', 'unlinked', 'unchanged', 'team_linked_elsewhere' with otherEntryId (again with "move"),
-- 'team_not_active' (disbanded), 'not_a_team_entry' (its ops are not here yet: it asks again).
-- Refuses: not authorized, unknown event.
create or replace function link_official_teams(p_tournament_id uuid, p_links jsonb) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_item jsonb;
  v_entry text;
  v_team uuid;
  v_now uuid;
  v_other text;
  v_status text;
  v_results jsonb := '[]';
begin
  perform app.need_known_event(p_tournament_id);
  perform app.need(app.can_edit_teams(p_tournament_id));
  for v_item in select value from jsonb_array_elements(p_links) loop
    v_entry := v_item ->> 'entryId';
    v_team := v_item ->> 'teamId';
    select team_id into v_now from team_links where tournament_id = p_tournament_id and entry_id = v_entry;
    select entry_id into v_other from team_links
    where tournament_id = p_tournament_id and team_id = v_team and entry_id <> v_entry;
    v_status := case
      when v_now is not distinct from v_team then 'unchanged'
      when v_team is null then 'unlinked'
      when not exists (select from teams where id = v_team and status <> 'retired') then 'team_not_active'
      when not app.is_team_entry(p_tournament_id, v_entry) then 'not_a_team_entry'
      when v_other is not null and not coalesce((v_item ->> 'move')::boolean, false) then 'team_linked_elsewhere'
      else 'linked'
    end;
    if v_status = 'linked' then
      perform app.link_team(p_tournament_id, v_entry, v_team);
    elsif v_status = 'unlinked' then
      delete from team_links where tournament_id = p_tournament_id and entry_id = v_entry;
    end if;
    v_results := v_results || (jsonb_build_object('entryId', v_entry, 'status', v_status)
      || case v_status when 'team_linked_elsewhere' then jsonb_build_object('otherEntryId', v_other) else '{}' end);
  end loop;
  return jsonb_build_object('results', v_results);
end $$;
