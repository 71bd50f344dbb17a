-- What the tables guard themselves, whoever writes to them: each trigger with its function.

create or replace function app.guard_organization() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  -- The public page appears when the community is verified first; its address never changes after that.
  if new.verified and new.slug is null then
    new.slug := app.slug_of(new.name);
    if exists (select from organizations where slug = new.slug) then
      new.slug := new.slug || '-' || right(new.id::text, 6);
    end if;
  end if;
  return new;
end $$;
create or replace trigger guard before insert or update on organizations
  for each row execute function app.guard_organization();

create or replace function app.greet_community() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.open_seasons(new.id);
  return null;
end $$;
create or replace trigger greet after insert or update of verified on organizations
  for each row when (new.verified) execute function app.greet_community();

create or replace function app.guard_tournament() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  if tg_op = 'UPDATE' then
    new.id := old.id;
    new.org_id := old.org_id;
    return new;
  end if;
  perform app.lock_event(new.id);
  if exists (select from deleted_tournaments where id = new.id) then raise exception 'TOURNAMENT_DELETED'; end if;
  -- Each new event sees to it that the next year has its season too.
  perform app.open_seasons(new.org_id);
  new.season_id := coalesce(new.season_id, app.running_season(new.org_id, new.created_at::date));
  return new;
end $$;
create or replace trigger guard before insert or update on tournaments
  for each row execute function app.guard_tournament();

create or replace function app.guard_op() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  -- Within an event a higher seq never becomes visible before a lower one, so a desk that reads on from its last seq
  -- misses nothing.
  perform app.lock_event(new.tournament_id);
  if not exists (select from tournaments where id = new.tournament_id) then
    -- Said before rights are looked at: nobody has any on an event that is gone, and its desks must learn that it is.
    if exists (select from deleted_tournaments where id = new.tournament_id) then
      raise exception 'TOURNAMENT_DELETED';
    end if;
    raise exception 'This event is not on the server yet.'
      using errcode = 'foreign_key_violation', constraint = 'op_log_tournament_id_fkey', table = 'op_log';
  end if;
  new.seq := nextval('op_log_seq');
  return new;
end $$;
create or replace trigger guard before insert on op_log
  for each row execute function app.guard_op();

-- An event counts for the season in which its round 1 is paired, however long before it was prepared. A knockout after
-- other rounds begins with a number 1, too. Looked at once for all that a desk sends together: done for each op, a few
-- thousand of them would hold up everybody.
create or replace function app.choose_season() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  with paired as (
    select tournament_id, payload ->> 'roundId' as round, wall_clock, seq
    from added
    where type = 'PAIR_ROUND' and payload ->> 'roundNumber' = '1'
  ), begun as (
    select tournament_id from paired group by tournament_id having not app.round1(tournament_id, min(seq))
  ), standing as materialized (
    select tournament_id, payload ->> 'roundId' as round
    from begun cross join lateral app.standing_rounds(tournament_id) payload
  ), first as (
    select distinct on (tournament_id) tournament_id, wall_clock
    from paired join standing using (tournament_id, round)
    order by tournament_id, seq
  )
  update tournaments
  set season_id = coalesce(app.running_season(org_id, app.day_at(wall_clock::timestamptz)), season_id)
  from first
  where id = tournament_id;
  return null;
exception when data_exception or undefined_function then
  -- Nobody can read that time, or an older version runs on this data and its functions are other ones: the event keeps
  -- the season it has, and the ops are stored.
  return null;
end $$;
create or replace trigger season after insert on op_log
  referencing new table as added for each statement execute function app.choose_season();

-- Pairing round 1 ends sign-up. A desk sends its whole log again and again: only the op's first arrival counts, so an
-- organizer who reopened sign-up is not overruled.
create or replace function app.close_signup() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  update community_events set prereg_closed_at = now()
  where tournament_id = new.tournament_id and prereg_closed_at is null;
  return null;
end $$;
create or replace trigger close_signup after insert on op_log
  for each row when (new.type = 'PAIR_ROUND' and new.payload ->> 'roundNumber' = '1')
  execute function app.close_signup();

create or replace function app.guard_post() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  if tg_op = 'INSERT' then
    new.slug := app.slug_of(new.title) || '-' || right(new.id::text, 6);
  -- Players and teams sign up in lists of their own: a change would hide whoever is in the other one. Once an event is
  -- linked, its desk decides.
  elsif new.team_size is distinct from old.team_size and old.tournament_id is null and (
    exists (select from event_registrations where event_id = new.id and dropped_at is null)
    or exists (select from team_registrations where event_id = new.id))
  then
    raise exception 'Somebody is signed up for this event, so who plays can no longer be changed.';
  end if;
  if new.tournament_id is not null and (tg_op = 'INSERT' or new.tournament_id is distinct from old.tournament_id) then
    -- A link makes the event public, so it must be the community's own. One that does not exist fails as a foreign key.
    if exists (select from tournaments where id = new.tournament_id and org_id <> new.org_id) then
      raise exception 'not authorized' using errcode = '42501';
    end if;
    if app.round1(new.tournament_id) then new.prereg_closed_at := coalesce(new.prereg_closed_at, now()); end if;
  end if;
  new.ended_by_event := new.ended_by_event and new.status = 'completed';
  return new;
end $$;
create or replace trigger guard before insert or update on community_events
  for each row execute function app.guard_post();

create or replace function app.announce_post() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.notify(follower.user_id,
    'event', jsonb_build_object('orgName', org.name, 'orgLogo', org.logo_url, 'title', new.title),
    '/?event=' || new.id, null, 'event:' || new.id || ':' || follower.user_id)
  from organizations org
    join follows follower on follower.target_type = 'community' and follower.target_id = org.id
  where org.id = new.org_id and org.verified;
  return null;
end $$;
create or replace trigger announce after insert on community_events
  for each row when (new.published) execute function app.announce_post();

-- players.points_total is the sum of the entrant's ledger rows, whatever adds or removes one.
create or replace function app.add_up_points() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  if tg_op <> 'INSERT' then
    update players set points_total = points_total - old.points where org_id = old.org_id and id = old.player_id;
  end if;
  if tg_op <> 'DELETE' then
    update players set points_total = points_total + new.points where org_id = new.org_id and id = new.player_id;
  end if;
  return null;
end $$;
create or replace trigger add_up_points after insert or delete or update of org_id, player_id, points on points_ledger
  for each row execute function app.add_up_points();

create or replace function app.guard_entrant() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  new.points_total := coalesce((select sum(points) from points_ledger where org_id = new.org_id and player_id = new.id),
    0);
  return new;
end $$;
create or replace trigger guard before insert on players
  for each row execute function app.guard_entrant();

-- A removed profile takes along what hangs on the sign-in, which stays and may make a new profile.
create or replace function app.forget_player() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.leave_team(old.user_id);
  delete from decks where user_id = old.user_id;
  delete from deck_likes where user_id = old.user_id;
  delete from follows where user_id = old.user_id or (target_type = 'player' and target_id = old.user_id);
  delete from notifications where user_id = old.user_id;
  return old;
end $$;
create or replace trigger forget before delete on player_accounts
  for each row execute function app.forget_player();

-- Communities that were verified before seasons opened by themselves.
select app.open_seasons(id) from organizations;
