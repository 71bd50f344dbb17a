-- What procedures and triggers of many features use.

------------------------------------------------------------------------------------------------------------------------
-- Handles, names and texts

create or replace function app.canon_handle(p_handle text) returns text
language sql immutable as $$
  select lower(btrim(ltrim(btrim(p_handle, E' \t\n\r'), '@'), E' \t\n\r'))
$$;

-- The account that holds or once held the handle; null also for one of a deleted player.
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

-- The PAIR_ROUND payloads of the rounds that stand: not unpaired or stepped back since. With p_before, of those that
-- stood before the op with that seq came in.
create or replace function app.standing_rounds(p_tournament uuid, p_before bigint default null) returns setof jsonb
language sql stable as $$
  select payload
  from (
    select distinct on (payload ->> 'roundId') type, payload
    from public.op_log
    where tournament_id = p_tournament and type in ('PAIR_ROUND', 'UNPAIR_ROUND', 'STEP_BACK_ROUND')
      and coalesce(seq < p_before, true)
    order by payload ->> 'roundId', lamport desc, device_id collate "C" desc, op_id collate "C" desc
  ) last_word
  where type = 'PAIR_ROUND'
$$;

create or replace function app.round1(p_tournament uuid, p_before bigint default null) returns boolean
language sql stable as $$
  select exists (select from app.standing_rounds(p_tournament, p_before) round where round ->> 'roundNumber' = '1')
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

-- Dropped or withdrawn, and not back since.
create or replace function app.is_out(p_tournament uuid, p_entry text) returns boolean
language sql stable as $$
  select coalesce((
    select payload ->> 'droppedRound' is not null
    from public.op_log
    where tournament_id = p_tournament and type = 'DROP_PLAYER' and payload ->> 'playerId' = p_entry
    order by lamport desc, device_id collate "C" desc, op_id collate "C" desc
    limit 1), false)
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

-- The day in the halls at that time. A laptop's server knows it; a hosted one has that of Greenwich, or names a zone:
-- alter database … set app.time_zone = 'Europe/Berlin'.
create or replace function app.day_at(p_time timestamptz) returns date
language sql stable as $$
  select (p_time at time zone coalesce(nullif(current_setting('app.time_zone', true), ''), 'UTC'))::date
$$;

-- The season that runs on that day; of several the one that began last.
create or replace function app.running_season(p_org uuid, p_day date default current_date) returns uuid
language sql stable strict as $$
  select id from public.seasons
  where org_id = p_org and active and coalesce(starts_on <= p_day, true) and coalesce(ends_on >= p_day, true)
  order by starts_on desc nulls last, id
  limit 1
$$;

-- The season whose table is shown: until the running one has points, the last that has any.
create or replace function app.shown_season(p_org uuid) returns uuid
language sql stable as $$
  select season.id
  from public.seasons season
    cross join lateral (
      select season.id is not distinct from app.running_season(p_org) as running,
        exists (select from public.points_ledger where season_id = season.id and points > 0) as scored
    ) state
  where season.org_id = p_org and (running or scored)
  order by scored desc, running desc, season.starts_on desc nulls last, season.id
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
  -- A round that was taken back may come again with other opponents.
  on conflict (source_key) do update
  set id = excluded.id, meta = excluded.meta, read = false, created_at = excluded.created_at
  where notifications.meta -> 'vs' is distinct from excluded.meta -> 'vs'
$$;

-- One writer an event at a time, until what it wrote is committed.
create or replace function app.lock_event(p_tournament uuid) returns void
language sql as $$
  select pg_advisory_xact_lock(hashtextextended(p_tournament::text, 0))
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
