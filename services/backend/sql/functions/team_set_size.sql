-- Switches a player team between 3v3 and 5v5. Refuses (code: sentence) while its people do not fit or it is signed up.
create or replace function team_set_size(p_team uuid, p_size int) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_seats record;
begin
  perform app.need(app.can_manage(p_team, v_user));
  perform app.lock_teams(p_team);
  if p_size not in (3, 5) then raise exception 'wrong_size: A team has 3 or 5 players.'; end if;
  if not exists (select from teams where id = p_team and status = 'unofficial') then
    raise exception 'official_team: An official team has no size of its own.';
  end if;
  if exists (
    select from team_registrations registration join community_events post on post.id = registration.event_id
    where registration.team_id = p_team and post.status <> 'completed') then
    raise exception 'signed_up: The team is signed up for an event — change its size after it.';
  end if;
  select count(*) as taken, count(*) filter (where role <> 'reserve') as players into v_seats
  from (
    select role from team_members where team_id = p_team
    union all
    select role from team_invites where team_id = p_team and state = 'open') seat;
  if v_seats.taken > p_size + 1 or v_seats.players > p_size then
    raise exception 'too_many: The team has more players and open invitations than a %v% team has seats.', p_size,
      p_size;
  end if;
  update teams set team_size = p_size where id = p_team;
end $$;
