-- Signs the caller's team up for a team event, with the caller's deck. The client reads status 'registered' or
-- 'already_registered', and whether the team is complete. Refuses with code: sentence.
create or replace function register_team_for_event(p_event uuid, p_team uuid, p_deck_id uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_registration team_registrations;
begin
  if app.team_of(v_user) is distinct from p_team then raise exception 'not_a_member: You are not on that team.'; end if;
  perform app.lock_post(p_event);
  select * into v_registration from team_registrations where event_id = p_event and team_id = p_team;
  if not found then
    perform app.register_team(p_event, p_team, v_user, p_deck_id);
  elsif v_registration.checked_in_at is null then
    perform app.set_event_deck(p_event, p_team, v_user, p_deck_id);
  end if;
  return jsonb_build_object('status', case when v_registration.team_id is null then 'registered'
    else 'already_registered' end,
    'complete', app.team_counts(p_event, p_team) -> 'complete');
end $$;
