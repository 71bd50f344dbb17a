-- Who may do what, decided here and nowhere else; then what the tables themselves guard. Read at every start.
--
-- Procedures run with the owner's rights and begin with one of the "need" functions. Tables are closed: what a request
-- may do to one directly is a grant and a policy at the end of this file. A table without them is for procedures only.

------------------------------------------------------------------------------------------------------------------------
-- The caller

create or replace function app.user_id() returns uuid
language sql stable as $$
  select (nullif(current_setting('request.jwt.claims', true), '')::jsonb ->> 'sub')::uuid
$$;

create or replace function app.is_admin() returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select exists (select from profiles where user_id = app.user_id() and role = 'admin')
$$;

-- The organizations whose staff the caller is. Told that they are few, Postgres finds their rows by index.
create or replace function app.my_orgs() returns setof uuid
language sql stable rows 2 security definer set search_path = public, pg_temp as $$
  select org_id from org_staff where user_id = app.user_id()
$$;

create or replace function app.my_tournaments() returns setof uuid
language sql stable rows 100 security definer set search_path = public, pg_temp as $$
  select id from tournaments where org_id in (select app.my_orgs())
$$;

-- Platform administrators count as staff of every organization.
create or replace function app.is_staff(p_org uuid) returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select p_org is not null
    and (exists (select from org_staff where org_id = p_org and user_id = app.user_id()) or app.is_admin())
$$;

create or replace function app.is_organizer() returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select exists (select from org_staff where user_id = app.user_id()) or app.is_admin()
$$;

create or replace function app.event_staff(p_post uuid) returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select app.is_staff((select org_id from community_events where id = p_post))
$$;

create or replace function app.tournament_staff(p_tournament uuid) returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select app.is_staff((select org_id from tournaments where id = p_tournament))
$$;

create or replace function app.org_verified(p_org uuid) returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select exists (select from organizations where id = p_org and verified)
$$;

-- Everybody may watch an event whose live feed is on or that a published post links.
create or replace function app.tournament_published(p_tournament uuid) returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select exists (select from tournaments where id = p_tournament and public_slug is not null)
    or exists (select from community_events where tournament_id = p_tournament and published)
$$;

------------------------------------------------------------------------------------------------------------------------
-- How a procedure begins: it gets the caller's id or refuses. The client compares these messages as a whole.

create or replace function app.need_user() returns uuid
language plpgsql stable as $$
begin
  if app.user_id() is null then raise exception 'not signed in'; end if;
  return app.user_id();
end $$;

create or replace function app.need_profile() returns uuid
language plpgsql stable as $$
begin
  if not exists (select from public.player_accounts where user_id = app.need_user()) then
    raise exception 'Make your player profile first.';
  end if;
  return app.user_id();
end $$;

-- For what players do with teams. A suspended player keeps everything but this.
create or replace function app.need_team_player() returns uuid
language plpgsql stable as $$
begin
  if exists (select from public.player_accounts where user_id = app.need_profile() and suspended) then
    raise exception 'suspended';
  end if;
  return app.user_id();
end $$;

-- app.need(app.event_staff(p_event)): the caller's id when the answer is yes.
create or replace function app.need(p_allowed boolean) returns uuid
language plpgsql stable as $$
begin
  perform app.need_user();
  if p_allowed is not true then raise exception 'not authorized' using errcode = '42501'; end if;
  return app.user_id();
end $$;

------------------------------------------------------------------------------------------------------------------------
-- Handles, names and texts

create or replace function app.canon_handle(p_handle text) returns text
language sql immutable as $$
  select lower(btrim(ltrim(btrim(p_handle, E' \t\n\r'), '@'), E' \t\n\r'))
$$;

-- The account that holds or once held the handle.
create or replace function app.user_by_handle(p_handle text) returns uuid
language sql stable as $$
  select user_id from public.player_handles where handle = app.canon_handle(p_handle)
$$;

create or replace function app.handle_of(p_user uuid) returns text
language sql stable as $$
  select handle from public.player_accounts where user_id = p_user
$$;

-- A pattern that finds the typed text anywhere: what a user types is never a pattern itself.
create or replace function app.contains(p_text text) returns text
language sql immutable as $$
  select '%' || replace(replace(replace(p_text, '\', '\\'), '%', '\%'), '_', '\_') || '%'
$$;

-- One blank between words, and nothing that can't be seen: it made names that look empty, or turned round what follows.
create or replace function app.tidy(p_text text) returns text
language sql immutable as $$
  select btrim(regexp_replace(
    regexp_replace(p_text, '[\u200B\u200E\u200F\u202A-\u202E\u2060-\u2069\uFEFF]', '', 'g'), '\s+', ' ', 'g'))
$$;

-- Latin letters without their accents.
create or replace function app.plain_letters(p_text text) returns text
language sql immutable as $$
  select translate(
    replace(replace(replace(replace(replace(replace(p_text, 'Æ', 'AE'), 'æ', 'ae'), 'ß', 'ss'), 'Þ', 'TH'), 'þ', 'th'),
      'ÿ', 'y'),
    'ÀÁÂÃÄÅàáâãäåÇçÈÉÊËèéêëÌÍÎÏìíîïÐðÑñÒÓÔÕÖØòóôõöøÙÚÛÜùúûüÝý',
    'AAAAAAaaaaaaCcEEEEeeeeIIIIiiiiDdNnOOOOOOooooooUUUUuuuuYy')
$$;

-- Two teams whose names fold to the same text have the same name.
create or replace function app.fold_team_name(p_name text) returns text
language sql immutable as $$
  select regexp_replace(lower(app.plain_letters(p_name)), '[^a-z0-9]', '', 'g')
$$;

-- The readable part of a page's address.
create or replace function app.slug_of(p_name text) returns text
language sql immutable as $$
  select coalesce(nullif(btrim(left(regexp_replace(lower(app.plain_letters(p_name)), '[^a-z0-9]+', '-', 'g'), 50), '-'),
    ''), 'page')
$$;

-- An address of our own image store. A laptop's server hands out "/images/<key>"; a hosted one names its image host:
-- alter database … set app.image_host = 'img.example.org'.
create or replace function app.own_image(p_url text) returns boolean
language sql stable as $$
  select length(p_url) <= 500 and (
    p_url ~ '^/images/[A-Za-z0-9/_.-]+$'
    or starts_with(p_url, 'https://' || nullif(current_setting('app.image_host', true), '') || '/')
      and p_url ~ '^https://[^/]+/[A-Za-z0-9/_.-]+$') is true
$$;

------------------------------------------------------------------------------------------------------------------------
-- Facts read from the op log. The folded event is never stored, so procedures decide by its ops, in the order every
-- desk uses: lamport, device_id, op_id.

create or replace function app.ops_held(p_tournament uuid) returns bigint
language sql stable as $$
  select count(*) from public.op_log where tournament_id = p_tournament
$$;

-- The PAIR_ROUND payloads of the rounds that stand: not unpaired or stepped back since.
create or replace function app.standing_rounds(p_tournament uuid) returns setof jsonb
language sql stable as $$
  select payload
  from (
    select distinct on (payload ->> 'roundId') type, payload
    from public.op_log
    where tournament_id = p_tournament and type in ('PAIR_ROUND', 'UNPAIR_ROUND', 'STEP_BACK_ROUND')
    order by payload ->> 'roundId', lamport desc, device_id collate "C" desc, op_id collate "C" desc
  ) last_word
  where type = 'PAIR_ROUND'
$$;

create or replace function app.round1(p_tournament uuid) returns boolean
language sql stable as $$
  select exists (select from app.standing_rounds(p_tournament) round where round ->> 'roundNumber' = '1')
$$;

-- Everybody a CROWN_CHAMPION names: which of them stands is the fold's business.
create or replace function app.crowned(p_tournament uuid) returns text[]
language sql stable as $$
  select coalesce(array_agg(distinct payload ->> 'playerId'), '{}')
  from public.op_log
  where tournament_id = p_tournament and type = 'CROWN_CHAMPION'
$$;

-- How many entries the event had: registered and not dropped, or all that battled when that is more.
create or replace function app.field(p_tournament uuid) returns int
language sql stable as $$
  with ops as (
    select type, payload, lamport, device_id, op_id from public.op_log where tournament_id = p_tournament
  ), registered as (
    select distinct payload ->> 'playerId' as entry from ops where type = 'REGISTER_PLAYER'
  ), dropped as (
    select distinct on (payload ->> 'playerId') payload ->> 'playerId' as entry, payload ->> 'droppedRound' as round
    from ops
    where type = 'DROP_PLAYER'
    order by payload ->> 'playerId', lamport desc, device_id collate "C" desc, op_id collate "C" desc
  ), fought as (
    select distinct payload ->> 'matchId' as match
    from ops
    where type in ('SET_RESULT', 'SCORE_DELTA', 'ENTER_GAME_RESULT', 'AMEND_RESULT', 'TEAM_NOTE')
  ), battled as (
    select distinct side.entry
    from app.standing_rounds(p_tournament) round
      cross join lateral jsonb_array_elements(round -> 'pairings') pairing
      cross join lateral (values (pairing ->> 'playerAId'), (pairing ->> 'playerBId')) side (entry)
    where pairing ->> 'playerBId' is not null and pairing ->> 'matchId' in (select match from fought)
  )
  select greatest(
    (select count(*) from registered
     where entry <> '__ghost__' and entry not in (select entry from dropped where round is not null)),
    (select count(*) from battled where entry <> '__ghost__')
  )::int
$$;

create or replace function app.is_team_entry(p_tournament uuid, p_entry text) returns boolean
language sql stable as $$
  select exists (
      select from public.op_log
      where tournament_id = p_tournament and type = 'REGISTER_PLAYER' and payload ->> 'playerId' = p_entry)
    and exists (
      select from public.op_log
      where tournament_id = p_tournament and type = 'SET_TEAM' and payload ->> 'teamId' = p_entry)
$$;

-- Canonical handles of everybody who is entered: players, and the members of team entries as last set.
create or replace function app.roster_handles(p_tournament uuid) returns setof text
language sql stable as $$
  select app.canon_handle(payload ->> 'accountHandle')
  from public.op_log
  where tournament_id = p_tournament and type = 'REGISTER_PLAYER' and payload ->> 'accountHandle' is not null
  union
  select app.canon_handle(member ->> 'handle')
  from (
    select distinct on (payload ->> 'teamId') payload #> '{patch,members}' as members
    from public.op_log
    where tournament_id = p_tournament and type = 'SET_TEAM' and jsonb_typeof(payload #> '{patch,members}') = 'array'
    order by payload ->> 'teamId', lamport desc, device_id collate "C" desc, op_id collate "C" desc
  ) team
    cross join lateral jsonb_array_elements(members) member
  where member ->> 'handle' is not null
$$;

------------------------------------------------------------------------------------------------------------------------
-- Helpers that many procedures share

-- The season that runs today; of several the one that began last.
create or replace function app.running_season(p_org uuid) returns uuid
language sql stable as $$
  select id from public.seasons
  where org_id = p_org and active
    and coalesce(starts_on <= current_date, true) and coalesce(ends_on >= current_date, true)
  order by starts_on desc nulls last, id
  limit 1
$$;

-- A verified community has a season for this calendar year and the next, unless it made its own for that time. The id
-- follows from both, so that two callers at once open one season.
create or replace function app.open_seasons(p_org uuid) returns void
language sql as $$
  insert into public.seasons (id, org_id, name, starts_on, ends_on)
  select md5(org.id || ' ' || year)::uuid, org.id, 'Season ' || year, make_date(year, 1, 1), make_date(year, 12, 31)
  from public.organizations org
    cross join generate_series(extract(year from current_date)::int, extract(year from current_date)::int + 1) year
  where org.id = p_org and org.verified and not exists (
    select from public.seasons
    where org_id = org.id and coalesce(starts_on <= make_date(year, 12, 31), true)
      and coalesce(ends_on >= make_date(year, 1, 1), true))
  on conflict (id) do nothing
$$;

-- Records that many replies carry.
create or replace function app.person(p_account public.player_accounts) returns jsonb
language sql stable as $$
  select jsonb_build_object('handle', p_account.handle, 'display_name', p_account.display_name,
    'avatar_url', p_account.avatar_url, 'aura_color', p_account.aura_color)
$$;

create or replace function app.account(p_account public.player_accounts) returns jsonb
language sql stable as $$
  select app.person(p_account) || jsonb_build_object('tagline', p_account.tagline, 'banner_url', p_account.banner_url,
    'signature_combo', p_account.signature_combo, 'signature_bey', p_account.signature_bey,
    'verified', p_account.verified, 'tags', p_account.tags, 'join_code', p_account.join_code)
$$;

create or replace function app.deck(p_deck public.decks) returns jsonb
language sql stable as $$
  select jsonb_build_object('name', p_deck.name, 'combos', p_deck.combos) where p_deck.id is not null
$$;

create or replace function app.deck_ref(p_deck public.decks) returns jsonb
language sql stable as $$
  select app.deck(p_deck) || jsonb_build_object('id', p_deck.id)
$$;

-- The decks a player brings to every event, Deck 1 first.
create or replace function app.loadout(p_user uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(app.deck(deck) order by deck.loadout_slot), '[]')
  from public.decks deck
  where deck.user_id = p_user and deck.loadout_slot is not null
$$;

-- Tells somebody. With a source key the same notice goes out only once.
create or replace function app.notify(
  p_user uuid, p_type text, p_meta jsonb, p_link text, p_actor uuid default null, p_source_key text default null
) returns void
language sql as $$
  insert into public.notifications (user_id, type, meta, link, actor, source_key)
  select p_user, p_type, p_meta, p_link, p_actor, p_source_key
  where p_user is not null
  on conflict (source_key) do nothing
$$;

-- Sign-up of a post is switched on: the organizer has not closed it, round 1 is not paired, the event is not over.
create or replace function app.prereg_open(p_post public.community_events) returns boolean
language sql stable as $$
  select p_post.prereg_locked_at is null and p_post.prereg_closed_at is null and p_post.status <> 'completed'
$$;

-- Players can sign up right now: switched on, and inside the post's window.
create or replace function app.prereg_accepting(p_post public.community_events) returns boolean
language sql stable as $$
  select app.prereg_open(p_post)
    and coalesce(p_post.prereg_opens_at <= now(), true) and coalesce(p_post.prereg_closes_at > now(), true)
$$;

------------------------------------------------------------------------------------------------------------------------
-- What the tables guard themselves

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

-- One writer an event at a time, until what it wrote is committed.
create or replace function app.lock_event(p_tournament uuid) returns void
language sql as $$
  select pg_advisory_xact_lock(hashtextextended(p_tournament::text, 0))
$$;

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
  new.season_id := coalesce(new.season_id, app.running_season(new.org_id));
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

------------------------------------------------------------------------------------------------------------------------
-- What a request may do to tables directly. anon: nobody signed in; authenticated: everybody else.

grant usage on schema public, app to anon, authenticated;
revoke all on all tables in schema public from anon, authenticated;
revoke all on all sequences in schema public from anon, authenticated;

-- A new table is closed until this file opens it.
do $$
declare v_table regclass;
begin
  for v_table in select oid from pg_class where relnamespace = 'public'::regnamespace and relkind = 'r'
    and not relrowsecurity
  loop
    execute format('alter table %s enable row level security', v_table);
  end loop;
end $$;

grant select (id, name, status, snapshot) on tournaments to anon;
drop policy if exists watch on tournaments;
create policy watch on tournaments for select to anon using (app.tournament_published(id));

grant select on tournaments to authenticated;
grant insert (id, org_id, name, status, format, scoring_rules, tiebreaker_chain, snapshot, public_slug),
  update (id, org_id, name, status, format, scoring_rules, tiebreaker_chain, snapshot, public_slug)
  on tournaments to authenticated;
drop policy if exists staff on tournaments;
create policy staff on tournaments for all to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));

-- Ops are added and read; nothing changes or removes one.
grant select, insert on op_log to authenticated;
drop policy if exists staff_read on op_log;
create policy staff_read on op_log for select to authenticated
  using ((select app.is_admin()) or tournament_id in (select app.my_tournaments()));
drop policy if exists staff_add on op_log;
create policy staff_add on op_log for insert to authenticated
  with check ((select app.is_admin()) or tournament_id in (select app.my_tournaments()));

grant select on organizations to authenticated;
grant update (name, logo_url, accent_color, sponsor_name, sponsor_logo_url, sponsor_url, verification_requested_at)
  on organizations to authenticated;
drop policy if exists staff on organizations;
create policy staff on organizations for all to authenticated
  using ((select app.is_admin()) or id in (select app.my_orgs()));

-- Whether a post is published is the platform's word, and whether sign-up is closed the procedures'.
grant select on community_events to authenticated;
grant insert (id, org_id, title, blurb, location, event_date, poster_url, tournament_id, status, decks_played,
    downpayment_required, receipt_required, prereg_opens_at, prereg_closes_at, call_time_display, start_time_display,
    team_size, event_format, reserve_required),
  update (title, blurb, location, event_date, poster_url, tournament_id, status, decks_played,
    downpayment_required, receipt_required, prereg_opens_at, prereg_closes_at, call_time_display, start_time_display,
    team_size, event_format, reserve_required),
  delete on community_events to authenticated;
drop policy if exists staff_read on community_events;
create policy staff_read on community_events for select to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));
drop policy if exists staff_change on community_events;
create policy staff_change on community_events for update to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));
drop policy if exists staff_delete on community_events;
create policy staff_delete on community_events for delete to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));
drop policy if exists verified_staff_post on community_events;
create policy verified_staff_post on community_events for insert to authenticated
  with check ((select app.is_admin()) or (org_id in (select app.my_orgs()) and app.org_verified(org_id)));

grant select, insert (org_id, id, display_name), update (display_name) on players to authenticated;
drop policy if exists staff on players;
create policy staff on players for all to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));

grant select on points_ledger to authenticated;
drop policy if exists staff_read on points_ledger;
create policy staff_read on points_ledger for select to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));

grant select (handle, display_name) on player_accounts to authenticated;
drop policy if exists everybody on player_accounts;
create policy everybody on player_accounts for select to authenticated using (true);

grant select on profiles to authenticated;
drop policy if exists own on profiles;
create policy own on profiles for select to authenticated using (user_id = (select app.user_id()));

grant select on seasons to anon, authenticated;
drop policy if exists everybody on seasons;
create policy everybody on seasons for select to anon, authenticated using (true);

grant select (id, sponsor_name, sponsor_logo_url, sponsor_url, updated_at) on site_config to anon, authenticated;
grant update (sponsor_name, sponsor_logo_url, sponsor_url, updated_at) on site_config to authenticated;
drop policy if exists everybody on site_config;
create policy everybody on site_config for select to anon, authenticated using (true);
drop policy if exists admins on site_config;
create policy admins on site_config for update to authenticated using ((select app.is_admin()));

-- Communities that were verified before seasons opened by themselves.
select app.open_seasons(id) from organizations;
