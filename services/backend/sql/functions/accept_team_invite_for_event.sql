-- Joins the inviting team and its sign-up for the event, with a deck. The client reads status 'joined', left_team, and
-- deck: 'not_in_lineup' (the team was checked in already), 'desk' (no deck given) or 'set'.
-- Refuses like respond_team_invite; on_team_event only without p_switch; checked_in: <sentence> when only the desk can
-- change the player's team there.
create or replace function accept_team_invite_for_event(p_team uuid, p_event uuid, p_deck_id uuid, p_override boolean,
  p_switch boolean) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_registration team_registrations;
  v_left text;
begin
  -- A check-in of the team at this moment comes first or waits.
  perform app.lock_post(p_event);
  v_left := app.accept_invite(p_team, coalesce(p_override, false), coalesce(p_switch, false), p_event);
  select * into v_registration from team_registrations where event_id = p_event and team_id = p_team;
  if not found then raise exception 'not_registered'; end if;
  if v_registration.checked_in_at is null then perform app.set_event_deck(p_event, p_team, v_user, p_deck_id); end if;
  return jsonb_build_object('status', 'joined',
    'deck', case
      when v_registration.checked_in_at is not null then 'not_in_lineup' when p_deck_id is null then 'desk' else 'set'
    end,
    'left_team', case when v_left is not null then jsonb_build_object('name', v_left) end);
end $$;
