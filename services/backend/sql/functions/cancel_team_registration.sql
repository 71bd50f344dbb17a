-- Ends a team's sign-up; the team stays and its members are told. Before check-in for the captain and whoever signed it
-- up, at any time for the event's staff. Refuses: not_registered, not authorized.
create or replace function cancel_team_registration(p_event uuid, p_team uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_registration team_registrations;
  v_staff boolean := app.event_staff(p_event);
begin
  perform app.lock_post(p_event);
  select * into v_registration from team_registrations where event_id = p_event and team_id = p_team;
  if not found then
    perform app.need(v_staff or app.team_of(v_user) = p_team);
    raise exception 'not_registered';
  end if;
  if not v_staff then
    perform app.need_team_player();
    perform app.need(v_user in (v_registration.registered_by, app.captain_of(p_team)));
    if v_registration.checked_in_at is not null then
      raise exception 'checked_in: The team is checked in — tell the desk that it does not play.';
    end if;
  end if;
  delete from team_event_moves where event_id = p_event and to_team = p_team;
  delete from team_registrations where event_id = p_event and team_id = p_team;
  perform app.notify_each(app.members_of(p_team), v_user,
    'team_event_cancelled', jsonb_build_object('team', team.name, 'eventTitle', post.title,
      'by', case when v_staff then 'the desk' else app.display_name(v_user) end),
    '/?event=' || p_event)
  from teams team, community_events post
  where team.id = p_team and post.id = p_event;
end $$;
