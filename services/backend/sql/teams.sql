-- What the procedures of player teams and team events share: seats, joining and leaving, who plays where.
--
-- Locks: whoever changes a player's team locks the player first (app.lock_player), then the teams (app.lock_teams);
-- whoever changes who plays at an event locks its post (app.lock_post) before both.

create or replace function app.lock_player(p_user uuid) returns void
language sql as $$
  select from public.player_accounts where user_id = p_user for no key update
$$;

create or replace function app.lock_teams(variadic p_teams uuid[]) returns void
language sql as $$
  select from public.teams where id = any (p_teams) order by id for no key update
$$;

create or replace function app.lock_post(p_event uuid) returns public.community_events
language sql as $$
  select post from public.community_events post where id = p_event for no key update
$$;

------------------------------------------------------------------------------------------------------------------------
-- The team itself

create or replace function app.team_of(p_user uuid) returns uuid
language sql stable as $$
  select team_id from public.team_members where user_id = p_user
$$;

-- Null when the name can be used, else the word the client shows a sentence for.
create or replace function app.team_name_problem(p_name text, p_team uuid default null) returns text
language sql stable as $$
  select case
    when length(regexp_replace(p_name, '[^A-Za-z0-9]', '', 'g')) < 2 then 'name_invalid'
    when exists (
      select from public.teams
      where name_key = app.fold_team_name(p_name) and status <> 'retired'
        and id is distinct from p_team) then 'name_taken'
  end
$$;

create or replace function app.team_slug(p_name text, p_id uuid) returns text
language sql stable as $$
  select case when exists (select from public.teams where slug = app.slug_of(p_name))
    then app.slug_of(p_name) || '-' || right(p_id::text, 6) else app.slug_of(p_name) end
$$;

-- The captain manages; while no member with an account is captain, every such member does.
create or replace function app.can_manage(p_team uuid, p_user uuid) returns boolean
language sql stable as $$
  select exists (
    select from public.team_members me
    where me.team_id = p_team and me.user_id = p_user
      and (me.role = 'captain' or not exists (
        select from public.team_members where team_id = p_team and role = 'captain' and user_id is not null)))
$$;

-- Null when the team has a seat for the role. Open invitations hold their seats; the invitation that is being
-- answered is named, so that it does not count against itself.
create or replace function app.no_seat(p_team uuid, p_role text, p_answering uuid default null) returns text
language sql stable as $$
  select case
    when team.status = 'retired' then 'team_retired'
    when team.status = 'active' and seats.taken >= 6 then 'team_full'
    when team.status = 'unofficial' and seats.taken >= team.team_size + 1 then 'team_full'
    when p_role = 'reserve' and seats.reserves > 0 then 'reserve_taken'
    when p_role <> 'reserve' and team.status = 'unofficial'
      and seats.taken - seats.reserves >= team.team_size then 'team_full'
  end
  from public.teams team
    cross join lateral (
      select count(*) as taken, count(*) filter (where role = 'reserve') as reserves
      from (
        select role from public.team_members where team_id = p_team
        union all
        select role from public.team_invites where team_id = p_team and state = 'open'
          and id is distinct from p_answering
      ) seat
    ) seats
  where team.id = p_team
$$;

-- Invites a player, or adds them at once (p_direct), with p_move also off another team. The reply is a status word of
-- the team screens.
create or replace function app.invite(p_team uuid, p_handle text, p_role text, p_direct boolean default false,
  p_move boolean default false)
returns text
language plpgsql as $$
declare
  v_user uuid := app.user_by_handle(p_handle);
  v_team public.teams;
  v_role text := case p_role when 'reserve' then 'reserve' else 'player' end;
  v_problem text;
  v_left text;
begin
  if v_user is null then return 'not_found'; end if;
  -- An invitation leaves the player alone: two captains who invite each other must not wait for each other.
  if p_direct then
    perform app.lock_player(v_user);
    perform app.lock_teams(p_team, app.team_of(v_user));
  else
    perform app.lock_teams(p_team);
  end if;
  select * into v_team from public.teams where id = p_team;
  if app.team_of(v_user) = p_team then return 'already_member'; end if;
  if p_direct then
    if app.team_of(v_user) is not null and not p_move then return 'on_other_team'; end if;
  else
    if exists (select from public.team_invites where team_id = p_team and user_id = v_user and state = 'open') then
      return 'already_invited';
    end if;
    -- A refusal holds for a week, for the team and for whoever asked.
    if exists (
      select from public.team_invites
      where user_id = v_user and state = 'declined' and answered_at > now() - interval '7 days'
        and (team_id = p_team or invited_by = app.user_id())) then
      return 'declined_recently';
    end if;
    if (select count(*) >= 30 from public.team_invites
        where invited_by = app.user_id() and created_at > now() - interval '24 hours') then
      return 'invite_limit';
    end if;
  end if;
  v_problem := app.no_seat(p_team, v_role,
    (select id from public.team_invites where p_direct and team_id = p_team and user_id = v_user and state = 'open'));
  if v_problem is not null then return v_problem; end if;

  if p_direct then
    v_left := app.join_team(v_user, p_team, v_role, false);
    perform app.notify(v_user, case when v_left is null then 'team_added' else 'team_moved' end,
      jsonb_strip_nulls(jsonb_build_object('team', v_team.name, 'from', v_left)), '/team/' || v_team.slug,
        app.user_id());
    return 'added';
  end if;
  insert into public.team_invites (team_id, user_id, role, invited_by) values (p_team, v_user, v_role, app.user_id());
  perform app.notify(v_user, 'team_invite', jsonb_build_object('team', v_team.name), '/team/' || v_team.slug,
    app.user_id());
  return 'invited';
end $$;

-- Adds somebody without an account.
create or replace function app.add_name(p_team uuid, p_name text, p_role text) returns text
language plpgsql as $$
declare
  v_role text := case p_role when 'reserve' then 'reserve' else 'player' end;
  v_problem text;
begin
  if coalesce(app.tidy(p_name), '') = '' then return 'not_found'; end if;
  perform app.lock_teams(p_team);
  v_problem := app.no_seat(p_team, v_role);
  if v_problem is not null then return v_problem; end if;
  insert into public.team_members (team_id, pos, name, role)
  select p_team, coalesce(max(pos), 0) + 1, left(app.tidy(p_name), 40), v_role from public.team_members
    where team_id = p_team;
  return 'added';
end $$;

create or replace function app.cancel_invite(p_team uuid, p_handle text) returns text
language plpgsql as $$
begin
  update public.team_invites set state = 'cancelled', answered_at = now()
  where team_id = p_team and user_id = app.user_by_handle(p_handle) and state = 'open';
  return case when found then 'cancelled' else 'no_invite' end;
end $$;

-- The caller accepts the team's invitation; p_override and p_switch say that they agreed to leave the team they are on,
-- and its registration for the same event. Returns that team's name. Raises what the team screens ask or explain.
create or replace function app.accept_invite(p_team uuid, p_override boolean, p_switch boolean,
  p_event uuid default null) returns text
language plpgsql as $$
declare
  v_user uuid := app.need_team_player();
  v_invite public.team_invites;
  v_team public.teams;
  v_current text;
  v_registration record;
begin
  perform app.lock_player(v_user);
  perform app.lock_teams(p_team, app.team_of(v_user));
  select * into v_team from public.teams where id = p_team;
  select * into v_invite from public.team_invites where team_id = p_team and user_id = v_user and state = 'open';
  if v_team.status = 'retired' then raise exception 'team_retired'; end if;
  if app.team_of(v_user) = p_team then raise exception 'already_member'; end if;
  if v_invite.id is null then raise exception 'no_invite'; end if;
  if app.no_seat(p_team, v_invite.role, v_invite.id) is not null then raise exception 'team_full'; end if;
  perform app.check_event_switch(v_user, p_team, p_switch, p_event);
  select name into v_current from public.teams where id = app.team_of(v_user);
  if v_current is not null and not (p_override or p_switch) then raise exception 'on_team: %', v_current; end if;

  perform app.join_team(v_user, p_team, v_invite.role, true);
  perform app.notify_each(array[app.captain_of(p_team), v_invite.invited_by], v_user,
    'team_join', jsonb_build_object('team', v_team.name), '/team/' || v_team.slug);
  for v_registration in select event_id from public.team_registrations where team_id = p_team
    and checked_in_at is null loop
    perform app.tell_when_complete(v_registration.event_id, p_team);
  end loop;
  return v_current;
end $$;

-- Makes a player team with the caller as captain. Its reply is the one of create_team.
create or replace function app.create_team(p_name text, p_size int, p_members jsonb, p_override boolean,
  p_direct boolean default false)
returns jsonb
language plpgsql as $$
declare
  v_user uuid := app.need_team_player();
  v_name text := btrim(left(app.tidy(p_name), 40));
  v_id uuid := gen_random_uuid();
  v_problem text;
  v_left text;
  v_member jsonb;
  v_members jsonb := '[]';
begin
  perform app.lock_player(v_user);
  perform pg_advisory_xact_lock(hashtextextended('team:' || app.fold_team_name(v_name), 0));
  v_problem := app.team_name_problem(coalesce(v_name, ''));
  if v_problem is not null then
    return jsonb_build_object('status', v_problem, 'team', null, 'members', '[]'::jsonb, 'left_team', null);
  end if;
  if (select count(*) >= 3 from public.teams where created_by = v_user
    and created_at > now() - interval '24 hours') then
    raise exception 'create_limit';
  end if;
  select name into v_left from public.teams where id = app.team_of(v_user);
  if v_left is not null and not p_override then raise exception 'on_team: %', v_left; end if;

  insert into public.teams (id, slug, name, name_key, team_size, created_by)
  values (v_id, app.team_slug(v_name, v_id), v_name, app.fold_team_name(v_name), coalesce(p_size, 3), v_user);
  perform app.join_team(v_user, v_id, 'captain', true);
  for v_member in select value from jsonb_array_elements(coalesce(p_members, '[]')) limit 6 loop
    v_members := v_members || jsonb_build_object('handle', v_member -> 'handle', 'name', v_member -> 'name',
      'status', case when coalesce(v_member ->> 'handle', '') <> ''
        then app.invite(v_id, v_member ->> 'handle', v_member ->> 'role', p_direct, p_direct)
        else app.add_name(v_id, v_member ->> 'name', v_member ->> 'role') end);
  end loop;
  return (
    select jsonb_build_object('status', 'created', 'team', app.team_ref(team), 'members', v_members,
      'left_team', case when v_left is not null then jsonb_build_object('name', v_left) end)
    from public.teams team
    where id = v_id);
end $$;

-- Puts the player on the team, off the old one. Returns the old one's name.
create or replace function app.join_team(p_user uuid, p_team uuid, p_role text, p_self boolean) returns text
language plpgsql as $$
declare
  v_left text;
begin
  v_left := app.leave_team(p_user, (select name from public.teams where id = p_team), p_self);
  insert into public.team_members (team_id, pos, name, role, user_id)
  select p_team, coalesce((select max(pos) from public.team_members where team_id = p_team), 0) + 1, display_name,
    p_role, p_user
  from public.player_accounts
  where user_id = p_user;
  update public.team_invites set state = 'accepted', answered_at = now()
  where team_id = p_team and user_id = p_user and state = 'open';
  return v_left;
end $$;

-- Takes the player off their team and its waiting registrations. Returns its name, null without a team.
create or replace function app.leave_team(p_user uuid, p_to text default null, p_self boolean default true) returns text
language plpgsql as $$
declare
  v_me public.team_members;
  v_team public.teams;
  v_next public.team_members;
  v_inviter uuid;
  v_registration record;
  v_told boolean := false;
  v_meta jsonb;
begin
  perform app.lock_teams(app.team_of(p_user));
  -- Looked at only now: whoever left in the same instant may have made them captain.
  delete from public.team_members where user_id = p_user returning * into v_me;
  if not found then return null; end if;
  select * into v_team from public.teams where id = v_me.team_id;

  if v_team.status = 'unofficial'
    and not exists (select from public.team_members where team_id = v_team.id and user_id is not null) then
    perform app.disband_team(v_team, p_user);
    return v_team.name;
  end if;

  if v_me.role = 'captain' then
    select * into v_next from public.team_members
    where team_id = v_team.id and user_id is not null
    order by role = 'reserve', joined_at, pos
    limit 1;
    update public.team_members set role = 'captain' where team_id = v_team.id and pos = v_next.pos;
    perform app.notify(v_next.user_id, 'team_captain_set', jsonb_build_object('you', true, 'team', v_team.name),
      '/team/' || v_team.slug);
  end if;

  select invited_by into v_inviter from public.team_invites
  where team_id = v_team.id and user_id = p_user and state = 'accepted'
  order by answered_at desc limit 1;
  v_meta := jsonb_strip_nulls(jsonb_build_object('name', v_me.name, 'team', v_team.name, 'to', p_to, 'self', p_self));
  for v_registration in
    select registration.event_id, registration.registered_by, post.title
    from public.team_registrations registration join public.community_events post on post.id = registration.event_id
    where registration.team_id = v_team.id and registration.checked_in_at is null and post.status <> 'completed'
  loop
    delete from public.team_event_decks
    where event_id = v_registration.event_id and team_id = v_team.id and user_id = p_user;
    perform app.notify_each(
      array[app.captain_of(v_team.id), v_registration.registered_by, v_inviter], p_user,
      'team_member_left',
      v_meta || jsonb_build_object('eventTitle', v_registration.title)
        || (select jsonb_build_object('players', counts -> 'players', 'size', counts -> 'size',
          'needed', counts -> 'needed')
            from app.team_counts(v_registration.event_id, v_team.id) counts),
      '/?event=' || v_registration.event_id);
    v_told := true;
  end loop;
  if not v_told then
    perform app.notify_each(array[app.captain_of(v_team.id), v_inviter], p_user, 'team_member_left', v_meta,
      '/team/' || v_team.slug);
  end if;
  return v_team.name;
end $$;

-- A player team without anybody who has an account ends, and its waiting registrations with it.
create or replace function app.disband_team(p_team public.teams, p_last uuid) returns void
language plpgsql as $$
declare
  v_registration record;
begin
  update public.teams set status = 'retired' where id = p_team.id;
  delete from public.team_members where team_id = p_team.id;
  update public.team_invites set state = 'cancelled', answered_at = now() where team_id = p_team.id and state = 'open';
  for v_registration in
    delete from public.team_registrations registration using public.community_events post
    where registration.team_id = p_team.id and registration.checked_in_at is null and post.id = registration.event_id
    returning registration.event_id, registration.registered_by, post.title
  loop
    perform app.notify_each(array[p_last, v_registration.registered_by], null,
      'team_event_cancelled',
      jsonb_build_object('team', p_team.name, 'eventTitle', v_registration.title, 'disbanded', true),
      '/?event=' || v_registration.event_id);
  end loop;
end $$;

create or replace function app.captain_of(p_team uuid) returns uuid
language sql stable as $$
  select user_id from public.team_members where team_id = p_team and role = 'captain'
$$;

create or replace function app.members_of(p_team uuid) returns uuid[]
language sql stable as $$
  select array_agg(user_id) from public.team_members where team_id = p_team and user_id is not null
$$;

-- Tells each of them once, except one: mostly whoever caused it.
create or replace function app.notify_each(p_users uuid[], p_except uuid, p_type text, p_meta jsonb, p_link text)
returns void
language sql as $$
  select app.notify(person, p_type, p_meta, p_link, app.user_id())
  from (select distinct person from unnest(p_users) person where person is distinct from p_except) once
$$;

-- The community the team plays for: set by an administrator, else an official team's own, else the one that three or
-- more players are all members of.
create or replace function app.plays_for(p_team uuid) returns jsonb
language sql stable as $$
  select jsonb_build_object('id', org.id, 'slug', org.slug, 'name', org.name, 'logo_url', org.logo_url,
    'why', choice.why)
  from public.teams team
    left join lateral (
      select min(member.org_id::text)::uuid as org_id
      from public.team_members seat
        left join public.community_members member on member.user_id = seat.user_id and member.status = 'approved'
      where seat.team_id = team.id and seat.role <> 'reserve'
      having count(*) >= 3 and count(member.org_id) = count(*) and count(distinct member.org_id) = 1
    ) of_members on true
    cross join lateral (values
      (1, team.plays_for_org, 'admin'),
      (2, case when team.status = 'active' then team.registered_org end, 'official'),
      (3, of_members.org_id, 'members')
    ) choice (rank, org_id, why)
    join public.organizations org on org.id = choice.org_id
  where team.id = p_team
  order by choice.rank
  limit 1
$$;

-- An official team without a logo of its own shows its community's.
create or replace function app.team_logo(p_team public.teams) returns text
language sql stable as $$
  select coalesce(p_team.logo_url,
    (select logo_url from public.organizations where p_team.status = 'active' and id = p_team.registered_org))
$$;

create or replace function app.team_ref(p_team public.teams) returns jsonb
language sql stable as $$
  select jsonb_build_object('id', p_team.id, 'slug', p_team.slug, 'name', p_team.name,
    'logo_url', app.team_logo(p_team),
    'status', p_team.status, 'team_size', p_team.team_size)
  where p_team.id is not null
$$;

create or replace function app.pending_invites(p_team uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(jsonb_build_object(
      'handle', account.handle, 'display_name', account.display_name, 'role', invite.role) order by invite.created_at),
        '[]')
  from public.team_invites invite join public.player_accounts account on account.user_id = invite.user_id
  where invite.team_id = p_team and invite.state = 'open'
$$;

------------------------------------------------------------------------------------------------------------------------
-- The team at an event

-- Where somebody plays at an event. The lineup of a checked-in team comes first, then where the desk sent them, then
-- their own team that waits for its check-in.
create or replace function app.place(p_event uuid, p_user uuid, out team_id uuid, out team_name text, out moved boolean,
  out waiting boolean)
language sql stable as $$
  select place.team_id, place.team_name, place.moved, place.waiting
  from (
    select 1 as rank, registration.team_id, team.name as team_name, exists (
        select from public.team_event_moves move
        where move.event_id = p_event and move.user_id = p_user and move.to_team = registration.team_id) as moved,
          false as waiting
    from public.team_registrations registration join public.teams team on team.id = registration.team_id
    where registration.event_id = p_event and registration.checked_in_at is not null
      and registration.lineup @> jsonb_build_array(jsonb_build_object('user_id', p_user))
    union all
    select 2, move.to_team, coalesce(team.name, move.to_label), true, false
    from public.team_event_moves move left join public.teams team on team.id = move.to_team
    where move.event_id = p_event and move.user_id = p_user
    union all
    select 3, registration.team_id, team.name, false, true
    from public.team_members member
      join public.team_registrations registration on registration.team_id = member.team_id
        and registration.event_id = p_event
      join public.teams team on team.id = member.team_id
    where member.user_id = p_user and registration.checked_in_at is null
  ) place
  order by place.rank
  limit 1
$$;

-- Members whom the desk put on another team do not count.
create or replace function app.team_counts(p_event uuid, p_team uuid) returns jsonb
language sql stable as $$
  select jsonb_build_object(
    'players', seats.players, 'reserves', seats.reserves, 'placeholders', seats.placeholders,
    'pending', (select count(*) from public.team_invites where team_id = p_team and state = 'open'),
    'size', event.size, 'needed', event.size + event.reserve_required::int, 'reserve_required', event.reserve_required,
    'complete', app.lineup_ready(seats.players, seats.reserves, event.size, event.reserve_required))
  from (
      select coalesce(post.team_size, 3) as size, post.reserve_required from public.community_events post
        where post.id = p_event
    ) event
    cross join (
      select count(*) filter (where role <> 'reserve')::int as players,
        count(*) filter (where role = 'reserve')::int as reserves,
        count(*) filter (where user_id is null)::int as placeholders
      from public.team_members member
      where team_id = p_team and not exists (
        select from public.team_event_moves move
        where move.event_id = p_event and move.user_id = member.user_id and move.to_team is distinct from p_team)
    ) seats
$$;

create or replace function app.lineup_ready(p_players int, p_reserves int, p_size int, p_reserve_required boolean)
returns boolean
language sql immutable as $$
  select p_players >= p_size and (not p_reserve_required or p_reserves > 0 or p_players > p_size)
$$;

-- A stored lineup as the client reads it, with current handles. Null before check-in.
create or replace function app.lineup_items(p_lineup jsonb, p_viewer uuid) returns jsonb
language sql stable as $$
  select case when p_lineup is not null then coalesce((
    select jsonb_agg(jsonb_build_object(
        'name', item ->> 'name', 'handle', coalesce(app.handle_of((item ->> 'user_id')::uuid), item ->> 'handle'),
        'role', item ->> 'role', 'me', coalesce((item ->> 'user_id')::uuid = p_viewer, false)) order by nr)
    from jsonb_array_elements(p_lineup) with ordinality list (item, nr)), '[]') end
$$;

-- The lineup that a team has without the desk's word: its members who play for nobody else here.
create or replace function app.lineup_of_members(p_event uuid, p_team uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(
      jsonb_strip_nulls(jsonb_build_object(
        'name', member.name, 'role', member.role, 'user_id', member.user_id, 'handle', app.handle_of(member.user_id)))
      order by array_position(array['captain', 'player', 'reserve'], member.role), member.pos), '[]')
  from public.team_members member
    left join lateral app.place(p_event, member.user_id) place on true
  where member.team_id = p_team and (place.team_id is not distinct from p_team or place.team_name is null)
$$;

-- The deck somebody plays for the team here: the copy made at check-in, before that the deck as it is now.
create or replace function app.event_deck(p_event uuid, p_team uuid, p_user uuid) returns jsonb
language sql stable as $$
  select coalesce(pick.deck, app.deck_ref(own))
  from public.team_event_decks pick left join public.decks own on own.id = pick.deck_id
  where pick.event_id = p_event and pick.team_id = p_team and pick.user_id = p_user
$$;

create or replace function app.set_event_deck(p_event uuid, p_team uuid, p_user uuid, p_deck uuid) returns void
language plpgsql as $$
begin
  if p_deck is null then return; end if;
  if not exists (select from public.decks where id = p_deck and user_id = p_user) then
    raise exception 'deck_not_yours: Pick a deck from your own list.';
  end if;
  insert into public.team_event_decks (event_id, team_id, user_id, deck_id) values (p_event, p_team, p_user, p_deck)
  on conflict (event_id, team_id, user_id) do update set deck_id = excluded.deck_id, deck = null;
end $$;

-- At check-in the decks of everybody on the lineup are fixed as they are now. Who picked none gets Deck 1, else their
-- newest, and is told; where the desk set a deck itself (p_desk_decked) none is chosen. Returns {decks, auto}: what
-- everybody plays, and what was chosen.
create or replace function app.fix_decks(p_event uuid, p_team uuid, p_desk_decked text[] default null) returns jsonb
language plpgsql as $$
declare
  v_title text := (select title from public.community_events where id = p_event);
  v_desk_decked text[] := (select array_agg(app.canon_handle(handle)) from unnest(p_desk_decked) handle);
  v_item jsonb;
  v_user uuid;
  v_own public.decks;
  v_slot int;
  v_decks jsonb := '[]';
  v_auto jsonb := '[]';
begin
  for v_item in
    select item from public.team_registrations cross join jsonb_array_elements(lineup) item
    where event_id = p_event and team_id = p_team and item ? 'user_id'
  loop
    v_user := v_item ->> 'user_id';
    if app.event_deck(p_event, p_team, v_user) is null
      and not coalesce(v_item ->> 'handle' = any (v_desk_decked), false) then
      select * into v_own from public.decks
      where user_id = v_user order by loadout_slot is distinct from 1, updated_at desc limit 1;
      if found then
        v_slot := case when v_own.loadout_slot = 1 then 1 end;
        perform app.set_event_deck(p_event, p_team, v_user, v_own.id);
        v_auto := v_auto || jsonb_build_object('handle', v_item -> 'handle', 'deck', v_own.name, 'slot', v_slot);
        perform app.notify(v_user, 'team_event_deck_set', jsonb_strip_nulls(jsonb_build_object(
            'auto', true, 'eventTitle', v_title, 'slot', v_slot, 'deck', v_own.name)), '/?event=' || p_event);
      end if;
    end if;
    update public.team_event_decks set deck = app.event_deck(p_event, p_team, v_user)
    where event_id = p_event and team_id = p_team and user_id = v_user;
    v_decks := v_decks
      || jsonb_build_object('handle', v_item -> 'handle', 'deck', app.event_deck(p_event, p_team, v_user));
  end loop;
  return jsonb_build_object('decks', v_decks, 'auto', v_auto);
end $$;

-- Takes the player off the lineup or registration they are on here, for another team at this event; their saved team
-- stays as it is. Returns the team that lost them; null when there is none, a team of the desk's making included.
create or replace function app.take_player(p_event uuid, p_user uuid, p_to uuid, p_to_label text) returns text
language plpgsql as $$
declare
  v_place record;
  v_registration public.team_registrations;
begin
  select * into v_place from app.place(p_event, p_user);
  if v_place.team_name is null or v_place.team_id = p_to then return null; end if;
  update public.team_registrations registration
  set lineup = (
    select coalesce(jsonb_agg(item order by nr), '[]') from jsonb_array_elements(lineup) with ordinality list (item, nr)
    where item ->> 'user_id' is distinct from p_user::text)
  where event_id = p_event and team_id = v_place.team_id and lineup is not null;

  if app.team_of(p_user) = p_to then
    delete from public.team_event_moves where event_id = p_event and user_id = p_user;
  else
    insert into public.team_event_moves (event_id, user_id, from_team, to_team, to_label)
    values (p_event, p_user, v_place.team_id, p_to, p_to_label)
    on conflict (event_id, user_id) do update set to_team = excluded.to_team, to_label = excluded.to_label,
      at = excluded.at;
  end if;
  if v_place.team_id is null then return null; end if;

  select * into v_registration from public.team_registrations where event_id = p_event and team_id = v_place.team_id;
  perform app.notify_each(array[app.captain_of(v_place.team_id), v_registration.registered_by], p_user,
    'team_member_moved',
    jsonb_build_object('name', app.display_name(p_user), 'team', v_place.team_name,
      'to', p_to_label, 'desk', true, 'eventTitle', (select title from public.community_events where id = p_event)),
    '/?event=' || p_event);
  return v_place.team_name;
end $$;

-- A checked-in team waits again. Returns {entry: the entry it was checked in as}, null when it was not checked in.
create or replace function app.uncheck_team(p_event uuid, p_team uuid) returns jsonb
language plpgsql as $$
declare
  v_entry text;
begin
  select entry_id into v_entry from public.team_registrations
  where event_id = p_event and team_id = p_team and checked_in_at is not null;
  if not found then return null; end if;
  update public.team_registrations
  set checked_in_at = null, entry_id = null, lineup = null, lineup_saved = false
  where event_id = p_event and team_id = p_team;
  update public.team_event_decks set deck = null where event_id = p_event and team_id = p_team;
  delete from public.team_event_moves where event_id = p_event and to_team = p_team;
  delete from public.team_links
  where entry_id = v_entry and tournament_id = (select tournament_id from public.community_events where id = p_event);
  return jsonb_build_object('entry', v_entry);
end $$;

-- What a player sees of their team at an event: the team whose lineup they are on, else their own, registered or not.
-- Null without either.
create or replace function app.my_entry(p_event uuid, p_user uuid) returns jsonb
language sql stable as $$
  select app.team_counts(p_event, team.id) || jsonb_build_object(
    'team', app.team_ref(team), 'my_role', me.role, 'member', me.team_id is not null,
    'registered', registration.team_id is not null,
    'registered_by_me', coalesce(registration.registered_by = p_user, false),
    'can_cancel', registration.checked_in_at is null and (registration.registered_by = p_user
      or registration.team_id is not null and me.role = 'captain') is true,
    'can_manage', app.can_manage(team.id, p_user),
    'my_deck_id', coalesce(pick.deck_id, (pick.deck ->> 'id')::uuid),
    'deck_open', state.on_lineup and registration.checked_in_at is null and post.status <> 'completed',
    'on_lineup', state.on_lineup, 'checked_in', registration.checked_in_at is not null,
    'receipt_at', payment.receipt_at, 'paid', payment.paid_at is not null,
    'lineup', app.lineup_items(registration.lineup, p_user), 'moved', coalesce(place.moved, false))
  from public.community_events post
    left join lateral app.place(p_event, p_user) place on true
    join public.teams team on team.id = coalesce(
      case when not place.waiting and exists (
        select from public.team_registrations
        where event_id = p_event and team_id = place.team_id and checked_in_at is not null) then place.team_id end,
      app.team_of(p_user))
    left join public.team_members me on me.team_id = team.id and me.user_id = p_user
    left join public.team_registrations registration on registration.event_id = p_event
      and registration.team_id = team.id
    left join public.team_payments payment on payment.event_id = p_event and payment.team_id = team.id
    left join public.team_event_decks pick on pick.event_id = p_event and pick.team_id = team.id
      and pick.user_id = p_user
    cross join lateral (
      select registration.team_id is not null and place.team_id is not distinct from team.id as on_lineup
    ) state
  where post.id = p_event
$$;

-- How an event's staff begin with a registered team: with the post locked, and refused when the team is not signed up.
create or replace function app.staff_registration(p_event uuid, p_team uuid) returns public.team_registrations
language plpgsql as $$
declare
  v_registration public.team_registrations;
begin
  perform app.need(app.event_staff(p_event));
  perform app.lock_post(p_event);
  select * into v_registration from public.team_registrations where event_id = p_event and team_id = p_team;
  if not found then raise exception 'not_registered'; end if;
  return v_registration;
end $$;

-- The same for changes of the team itself, which end when round 1 is paired.
create or replace function app.staff_registration_before_start(p_event uuid, p_team uuid)
returns public.team_registrations
language plpgsql as $$
declare
  v_registration public.team_registrations := app.staff_registration(p_event, p_team);
begin
  if exists (select from public.community_events where id = p_event
    and (status = 'completed' or app.round1(tournament_id))) then
    raise exception 'started: Round 1 has started — change players with Edit on the team''s entry.';
  end if;
  return v_registration;
end $$;

create or replace function app.display_name(p_user uuid) returns text
language sql stable as $$
  select display_name from public.player_accounts where user_id = p_user
$$;

-- Registers a team for a post, with the deck of whoever does it.
create or replace function app.register_team(p_event uuid, p_team uuid, p_user uuid, p_deck uuid) returns void
language plpgsql as $$
declare
  v_post public.community_events := app.lock_post(p_event);
  v_team public.teams;
begin
  perform app.lock_teams(p_team);
  select * into v_team from public.teams where id = p_team;
  if v_post.id is null or not v_post.published then
    raise exception 'event_gone: This event is no longer on the board.';
  end if;
  if v_post.team_size is null then
    raise exception 'not_a_team_event: Players sign up for this event on their own.';
  end if;
  if not app.prereg_accepting(v_post) then
    raise exception 'closed: Pre-registration is closed — your team registers at the desk.';
  end if;
  if v_team.status = 'unofficial' and v_team.team_size <> v_post.team_size then
    raise exception 'wrong_size: % is a %v% team — this is a %v% event.',
      v_team.name, v_team.team_size, v_team.team_size, v_post.team_size, v_post.team_size;
  end if;
  insert into public.team_registrations (event_id, team_id, registered_by) values (p_event, p_team, p_user);
  perform app.set_event_deck(p_event, p_team, p_user, p_deck);
  perform app.notify_each(app.members_of(p_team), p_user,
    'team_event_registered', jsonb_build_object('by', app.display_name(p_user),
      'team', v_team.name, 'eventTitle', v_post.title),
    '/?event=' || p_event);
  perform app.tell_when_complete(p_event, p_team);
end $$;

-- Tells all members, once, that their registered team has everybody it needs.
create or replace function app.tell_when_complete(p_event uuid, p_team uuid) returns void
language sql as $$
  select app.notify(member.user_id,
    'team_event_complete', jsonb_build_object('team', team.name, 'eventTitle', post.title),
    '/?event=' || p_event, null, 'complete:' || p_event || ':' || p_team || ':' || member.user_id)
  from public.team_members member
    join public.teams team on team.id = member.team_id
    join public.community_events post on post.id = p_event
  where member.team_id = p_team and member.user_id is not null
    and (app.team_counts(p_event, p_team) ->> 'complete')::boolean
$$;

-- Refuses when joining the team would take the player off another one at an event both are registered for. The
-- client asks the player twice and comes back with p_switch; a player whom the desk has checked in stays.
create or replace function app.check_event_switch(p_user uuid, p_team uuid, p_switch boolean, p_event uuid default null)
returns void
language plpgsql as $$
declare
  v_clash record;
begin
  select post.id, post.title, place.team_name, place.waiting, registration.checked_in_at is not null as late
  into v_clash
  from public.team_registrations registration
    join public.community_events post on post.id = registration.event_id and post.status <> 'completed'
    cross join lateral app.place(post.id, p_user) place
  where registration.team_id = p_team and place.team_id is distinct from p_team and place.team_name is not null
    -- Where the joined team is checked in already, somebody who plays for another team just goes on playing for it.
    and (place.waiting or registration.checked_in_at is null)
    and not (p_switch and place.waiting)
  order by post.id = p_event desc, place.waiting, post.event_date
  limit 1;
  if not found then return; end if;
  if p_switch then
    raise exception 'checked_in: You play for % at % — only the desk can change your team there.', v_clash.team_name,
      v_clash.title;
  end if;
  raise exception 'on_team_event: %',
    jsonb_build_object('team', v_clash.team_name, 'event', v_clash.id, 'title', v_clash.title,
    'deck', not v_clash.late, 'checked_in', v_clash.late);
end $$;
