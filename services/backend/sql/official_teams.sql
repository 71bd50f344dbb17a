-- Official teams and what they won at events: names, rosters, links to the entries of an event.

-- How the procedures of official teams begin: a desk asks again for an event that it has yet to upload, but not when a
-- right is missing.
create or replace function app.need_known_event(p_tournament uuid) returns uuid
language plpgsql stable as $$
begin
  perform app.need_user();
  if not exists (select from public.tournaments where id = p_tournament) then raise exception 'unknown event'; end if;
  return app.need(app.tournament_staff(p_tournament));
end $$;

create or replace function app.team_results_locked(p_tournament uuid) returns boolean
language sql stable as $$
  select exists (select from public.team_events where tournament_id = p_tournament and locked_from <= now())
$$;

-- Verified communities decide which teams played, until the results are locked; after that administrators do.
create or replace function app.can_edit_teams(p_tournament uuid) returns boolean
language sql stable as $$
  select app.is_admin() or exists (
    select from public.tournaments
    where id = p_tournament and app.is_staff(org_id) and app.org_verified(org_id))
    and not app.team_results_locked(p_tournament)
$$;

-- A name as official teams may carry it. The console cleans names in the same way before it shows them.
create or replace function app.official_name(p_name text) returns text
language sql immutable as $$
  select btrim(left(app.tidy(
    regexp_replace(app.tidy(p_name), '[^A-Za-z0-9À-ÖØ-öø-ÿ .,''&!?#+()_-]', '', 'g')), 40))
$$;

create or replace function app.roster_of(p_team uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(jsonb_build_object('name', member.name, 'display_name', account.display_name,
    'handle', account.handle, 'role', member.role) order by member.pos), '[]')
  from public.team_members member left join public.player_accounts account on account.user_id = member.user_id
  where member.team_id = p_team
$$;

-- A team as the desk finds it, with the last event it played.
create or replace function app.saved_team(p_team public.teams) returns jsonb
language sql stable as $$
  select jsonb_build_object('id', p_team.id, 'name', p_team.name, 'status', p_team.status,
    'logo_url', app.team_logo(p_team),
    'home_org', (select jsonb_build_object('name', name) from public.organizations where id = p_team.home_org),
    'registered_org', (
      select jsonb_build_object('name', name) from public.organizations where id = p_team.registered_org),
    'members', app.roster_of(p_team.id),
    'last_event', (
      select jsonb_build_object('name', event.name, 'date', result.event_date, 'placement', result.placement,
        'teams', (select count(*) from public.team_results where tournament_id = event.id))
      from public.team_links link
        join public.team_results result on result.tournament_id = link.tournament_id
          and result.entry_id = link.entry_id
        join public.tournaments event on event.id = link.tournament_id
      where link.team_id = p_team.id
      order by result.event_date desc nulls last, event.created_at desc
      limit 1))
$$;

-- Teams whose name contains the text, capitals, spaces and accents aside; the closest name first, at most 20.
create or replace function app.find_teams(p_query text, p_official_only boolean) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(app.saved_team(found) order by nr), '[]')
  from (
    select team as found, row_number() over (
        order by team.status = 'retired', team.name_key <> typed, not starts_with(team.name_key, typed),
          team.name_key, team.created_at) as nr
    from public.teams team cross join app.fold_team_name(p_query) typed
    where length(typed) >= 2 and team.name_key like '%' || typed || '%'
      and (not p_official_only or team.status = 'active')
    order by nr
    limit 20
  ) best
$$;

-- Replaces a team's roster by the desk's: at most six, the captain first, the reserve last. Accounts join at once; one
-- that is on another team joins when its item says "move", else only its name is noted. Returns warnings for the desk.
create or replace function app.save_roster(p_team uuid, p_members jsonb) returns jsonb
language plpgsql as $$
declare
  v_team public.teams;
  v_old public.team_members[];
  v_item record;
  v_user uuid;
  v_other text;
  v_pos int := 0;
  v_role text;
  v_roles text[] := '{}';
  v_users uuid[] := '{}';
  v_warnings jsonb := '[]';
begin
  perform from public.player_accounts
  where user_id in (select app.user_by_handle(item ->> 'handle') from jsonb_array_elements(p_members) item)
  order by user_id for no key update;
  perform app.lock_teams(p_team);
  select * into v_team from public.teams where id = p_team;
  select array_agg(member) into v_old from public.team_members member where team_id = p_team;
  delete from public.team_members where team_id = p_team;

  for v_item in
    select left(app.tidy(item ->> 'name'), 40) as name, nullif(app.canon_handle(item ->> 'handle'), '') as handle,
      item ->> 'role' as role, coalesce((item ->> 'move')::boolean, false) as move
    from jsonb_array_elements(p_members) with ordinality list (item, nr)
    where app.tidy(item ->> 'name') <> ''
    order by array_position(array['captain', 'player', 'reserve'], item ->> 'role'), nr
    limit 6
  loop
    v_user := app.user_by_handle(v_item.handle);
    if v_item.handle is not null and v_user is null then
      v_warnings := v_warnings
        || jsonb_build_object('code', 'handle_not_found', 'handle', v_item.handle, 'name', v_item.name);
    end if;
    if v_user = any (v_users) then v_user := null; end if;
    select team.name into v_other from public.teams team where team.id = app.team_of(v_user);
    if v_other is not null then
      if v_item.move then
        perform app.leave_team(v_user, v_team.name, false);
        perform app.notify(v_user, 'team_moved', jsonb_build_object('team', v_team.name, 'from', v_other),
          '/team/' || v_team.slug, app.user_id());
      else
        v_user := null;
      end if;
      v_warnings := v_warnings || jsonb_strip_nulls(jsonb_build_object(
        'code', case when v_item.move then 'moved' else 'on_other_team' end,
        'name', v_item.name, 'handle', v_item.handle, 'team', v_other));
    end if;

    v_pos := v_pos + 1;
    v_role := case when v_item.role in ('captain', 'reserve') and not v_item.role = any (v_roles) then v_item.role
      else 'player' end;
    v_roles := v_roles || v_role;
    insert into public.team_members (team_id, pos, name, role, user_id, joined_at)
    values (p_team, v_pos, v_item.name, v_role, v_user,
      coalesce((select joined_at from unnest(v_old) before where before.user_id = v_user), clock_timestamp()));
    if v_user is null then continue; end if;
    v_users := v_users || v_user;
    update public.team_invites set state = 'accepted', answered_at = now()
    where team_id = p_team and user_id = v_user and state = 'open';
    if v_other is null and not exists (select from unnest(v_old) before where before.user_id = v_user) then
      perform app.notify(v_user, 'team_added', jsonb_build_object('team', v_team.name), '/team/' || v_team.slug,
        app.user_id());
    end if;
  end loop;

  for v_user in select user_id from unnest(v_old) before where user_id is not null and user_id <> all (v_users) loop
    delete from public.team_event_decks pick using public.team_registrations registration
    where pick.user_id = v_user and pick.team_id = p_team and registration.checked_in_at is null
      and registration.event_id = pick.event_id and registration.team_id = p_team;
    perform app.notify(v_user, 'team_removed', jsonb_build_object('team', v_team.name), '/team/' || v_team.slug,
      app.user_id());
  end loop;
  return v_warnings;
end $$;

-- Says which entry of the event the team is, and checks it in where it waits with everybody it needs, unless that entry
-- is out: it would never be drawn.
create or replace function app.link_team(p_tournament uuid, p_entry text, p_team uuid) returns void
language plpgsql as $$
declare
  v_post uuid;
begin
  delete from public.team_links where tournament_id = p_tournament and (team_id = p_team or entry_id = p_entry);
  insert into public.team_links (tournament_id, entry_id, team_id) values (p_tournament, p_entry, p_team);
  for v_post in
    select id from public.community_events where tournament_id = p_tournament order by id for no key update
  loop
    update public.team_registrations
    set checked_in_at = now(), entry_id = p_entry, lineup = app.lineup_of_members(v_post, p_team), lineup_saved = false
    where event_id = v_post and team_id = p_team and checked_in_at is null and not app.is_out(p_tournament, p_entry)
      and (app.team_counts(v_post, p_team) ->> 'complete')::boolean
      and not exists (select from public.team_registrations where event_id = v_post and entry_id = p_entry);
    if found then perform app.fix_decks(v_post, p_team); end if;
    -- A team that was checked in already is this entry from now on.
    update public.team_registrations
    set entry_id = p_entry
    where event_id = v_post and team_id = p_team and checked_in_at is not null and entry_id is distinct from p_entry
      and not exists (select from public.team_registrations where event_id = v_post and entry_id = p_entry);
  end loop;
end $$;
