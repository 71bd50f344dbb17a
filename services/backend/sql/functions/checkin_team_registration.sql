-- The desk has the team as this entry, with this lineup; sent again, it replaces the lineup. Players of the lineup who
-- play for another team here are taken from it when p_move names them, else they come back in conflicts and stay there.
-- Who has picked no deck gets one of their own (auto), except where the desk set it (p_desk_decked).
-- Refuses: not authorized, not_registered, not_ready: <sentence>.
create or replace function checkin_team_registration(
  p_event uuid, p_team uuid, p_entry_id text, p_handles text[], p_move text[] default null, p_lineup jsonb default null,
  p_desk_decked text[] default null
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration(p_event, p_team);
  v_post community_events;
  v_name text := (select name from teams where id = p_team);
  v_asked jsonb;
  v_lineup jsonb := '[]';
  v_item jsonb;
  v_user uuid;
  v_place record;
  v_from text;
  v_conflicts jsonb := '[]';
  v_moved jsonb := '[]';
  v_move text[] := (select array_agg(app.canon_handle(handle)) from unnest(p_move) handle);
begin
  select * into v_post from community_events where id = p_event;
  if exists (select from team_registrations where event_id = p_event and entry_id = p_entry_id
    and team_id <> p_team) then
    raise exception 'entry_taken: Another team is checked in as that entry.';
  end if;

  -- Without a lineup from the desk the team's own members play, those whom the desk named.
  if p_lineup is null then
    select coalesce(jsonb_agg(item), '[]') into v_asked
    from jsonb_array_elements(app.lineup_of_members(p_event, p_team)) item
    where coalesce(cardinality(p_handles), 0) = 0 or not item ? 'user_id'
      or (item ->> 'user_id')::uuid in (select app.user_by_handle(handle) from unnest(p_handles) handle);
  else
    select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
        'name', left(app.tidy(item ->> 'name'), 40), 'handle', nullif(app.canon_handle(item ->> 'handle'), ''),
        'role', case when item ->> 'role' in ('captain', 'reserve') then item ->> 'role' else 'player' end,
        'user_id', app.user_by_handle(item ->> 'handle'))) order by nr), '[]') into v_asked
    from jsonb_array_elements(p_lineup) with ordinality list (item, nr)
    where nr <= 6;
  end if;
  if not (
    select app.lineup_ready(count(*) filter (where item ->> 'role' <> 'reserve')::int,
      count(*) filter (where item ->> 'role' = 'reserve')::int,
      coalesce(v_post.team_size, 3), v_post.reserve_required)
    from jsonb_array_elements(v_asked) item) then
    raise exception 'not_ready: % needs % players%.', v_name, coalesce(v_post.team_size, 3),
      case when v_post.reserve_required then ' and a reserve' else '' end;
  end if;

  for v_item in select value from jsonb_array_elements(v_asked) loop
    v_user := v_item ->> 'user_id';
    if v_user is not null then
      select * into v_place from app.place(p_event, v_user);
      if v_place.team_name is not null and v_place.team_id is distinct from p_team then
        if v_item ->> 'handle' = any (v_move) then
          -- The deck they picked here comes along.
          insert into team_event_decks (event_id, team_id, user_id, deck_id, deck)
          select event_id, p_team, user_id, deck_id, deck from team_event_decks
          where event_id = p_event and team_id = v_place.team_id and user_id = v_user
          on conflict do nothing;
          v_from := app.take_player(p_event, v_user, p_team, v_name);
          if v_from is not null then
            v_moved := v_moved || jsonb_build_object('handle', v_item -> 'handle', 'team', v_from);
          end if;
        else
          v_conflicts := v_conflicts || jsonb_build_object('handle', v_item -> 'handle', 'team', v_place.team_name);
          continue;
        end if;
      end if;
    end if;
    v_lineup := v_lineup || v_item;
  end loop;

  update team_registrations
  set entry_id = p_entry_id, lineup = v_lineup, lineup_saved = true, checked_in_at = coalesce(checked_in_at, now())
  where event_id = p_event and team_id = p_team;
  -- Who came from another team and is off this lineup again is free.
  delete from team_event_moves
  where event_id = p_event and to_team = p_team
    and not v_lineup @> jsonb_build_array(jsonb_build_object('user_id', user_id));

  return jsonb_build_object('conflicts', v_conflicts, 'moved', v_moved)
    || app.fix_decks(p_event, p_team, p_desk_decked);
end $$;
