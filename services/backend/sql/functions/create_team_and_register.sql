-- Makes a team of the event's size and signs it up, both or neither. Answers and refuses like create_team, and
-- refuses on_team_event: <json> while the caller's team is signed up there (again with p_override and p_switch).
create or replace function create_team_and_register(
  p_event uuid, p_name text, p_members jsonb, p_deck_id uuid, p_override boolean, p_switch boolean
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_post community_events := app.lock_post(p_event);
  v_place record;
  v_made jsonb;
begin
  perform app.lock_player(v_user);
  select * into v_place from app.place(p_event, v_user);
  if v_place.team_name is not null and not coalesce(p_switch, false) then
    raise exception 'on_team_event: %',
      jsonb_build_object('team', v_place.team_name, 'event', p_event, 'title', v_post.title,
      'deck', true, 'checked_in', false);
  end if;
  if v_place.team_name is not null and not v_place.waiting then
    raise exception 'checked_in: You play for % here — only the desk can change your team.', v_place.team_name;
  end if;
  v_made := app.create_team(p_name, v_post.team_size, p_members, coalesce(p_override or p_switch, false));
  if v_made ->> 'status' = 'created' then
    perform app.register_team(p_event, (v_made #>> '{team,id}')::uuid, v_user, p_deck_id);
  end if;
  return v_made;
end $$;
