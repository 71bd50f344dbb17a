-- What an event leaves behind: season points and their lock, the yearly boards, and how results become points there.

------------------------------------------------------------------------------------------------------------------------
-- Season points

-- How an organization's staff record something of their event. Refuses events and seasons of another organization.
create or replace function app.need_own_event(p_org uuid, p_tournament uuid, p_season uuid default null) returns uuid
language sql stable as $$
  select app.need(app.is_staff(p_org)
    and exists (select from public.tournaments where id = p_tournament and org_id = p_org)
    and (p_season is null or exists (select from public.seasons where id = p_season and org_id = p_org)))
$$;

-- An event as its points stand: who gets how many, in which season.
create or replace function app.event_ledger(p_tournament uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(jsonb_build_object('handle', account_handle, 'points', points, 'season_id', season_id)
    order by id), '[]')
  from public.points_ledger
  where tournament_id = p_tournament
$$;

-- Replaces the event's points. Only approved members of the community are paid.
create or replace function app.put_points(p_tournament uuid, p_awards jsonb, p_season uuid) returns void
language plpgsql as $$
begin
  delete from public.points_ledger where tournament_id = p_tournament;
  insert into public.points_ledger (org_id, tournament_id, player_id, account_handle, points, season_id)
  select event.org_id, event.id, award."playerId", account.handle, award.points, p_season
  from public.tournaments event
    cross join jsonb_to_recordset(p_awards) as award ("playerId" text, handle text, points int)
    join public.player_accounts account on account.user_id = app.user_by_handle(award.handle)
    join public.community_members member on member.user_id = account.user_id and member.org_id = event.org_id
      and member.status = 'approved'
  where event.id = p_tournament;
end $$;

-- An administrator's recalculation: replaces the points of a finished event, locks them and keeps what changed.
create or replace function app.recalculate_points(p_tournament uuid, p_awards jsonb, p_reason text, p_by uuid)
returns void
language plpgsql as $$
declare
  v_before jsonb := app.event_ledger(p_tournament);
begin
  perform app.put_points(p_tournament, p_awards, app.recalculation_season(p_tournament));
  update public.event_points
  set recalc = null, locked_from = least(locked_from, now()),
    last = jsonb_build_object('action', 'recalculated', 'at', now(), 'reason', p_reason)
  where tournament_id = p_tournament;
  insert into public.points_audit (tournament_id, by, reason, before, after)
  values (p_tournament, p_by, p_reason, v_before, app.event_ledger(p_tournament));
end $$;

-- Recalculated points go to the event's own season, else to the one that most of its points are in. An event that has
-- points but no season stays without one; an event without points counts for the season that runs today.
create or replace function app.recalculation_season(p_tournament uuid) returns uuid
language sql stable as $$
  select coalesce(event.season_id, (
      select season_id from public.points_ledger
      where tournament_id = p_tournament and season_id is not null
      group by season_id
      order by count(*) desc, min(id)
      limit 1),
    case when not exists (select from public.points_ledger where tournament_id = p_tournament)
      then app.running_season(event.org_id) end)
  from public.tournaments event
  where event.id = p_tournament
$$;

------------------------------------------------------------------------------------------------------------------------
-- Yearly boards: verified communities only, from 1 January to 31 December

-- What a place pays in a field of that size, for players and for teams.
create or replace function app.place_points(p_field int, p_place int) returns int
language sql immutable as $$
  select coalesce((
    case
      when p_field >= 128 then array[320, 200, 100, 50, 25, 12, 6]
      when p_field >= 64 then array[250, 150, 75, 40, 20, 10]
      when p_field >= 32 then array[200, 120, 60, 30, 15]
      when p_field >= 16 then array[100, 60, 30, 15]
      when p_field >= 12 then array[40, 24, 12, 6]
      when p_field >= 8 then array[25, 15, 8]
      when p_field >= 4 then array[10, 6]
    end)[case
      when p_place = 1 then 1 when p_place = 2 then 2 when p_place <= 4 then 3 when p_place <= 8 then 4
      when p_place <= 16 then 5 when p_place <= 32 then 6 when p_place <= 64 then 7
    end], 0)
$$;

-- A match win counts from 8 entries on, and so does an event without one: no number of good results hides it.
create or replace function app.win_points(p_field int, p_wins int) returns int
language sql immutable as $$
  select case when p_field < 8 then 0 when p_wins = 0 then -10 else p_wins end
$$;

-- The sum of the best eight results, and of all that cost points.
create or replace function app.best_eight(p_results int[]) returns int
language sql immutable as $$
  select coalesce(sum(points), 0)::int
  from (select points, row_number() over (order by points desc) as nr from unnest(p_results) points) result
  where nr <= 8 or points < 0
$$;

-- Counts a player's ladder year anew.
create or replace function app.rank_player(p_user uuid, p_year int) returns void
language plpgsql as $$
begin
  perform app.lock_player(p_user);
  delete from public.ladder where year = p_year and user_id = p_user;
  insert into public.ladder (year, user_id, points, events, titles)
  select p_year, p_user,
    app.best_eight(array_agg(
      case when result.placement <= 16 then app.place_points(result.field, result.placement) else 0 end
      + app.win_points(result.field, result.wins) + case when result.swiss_king then 5 else 0 end)),
    count(*), count(*) filter (where result.is_champion)
  from public.career_results result join public.organizations org on org.id = result.org_id and org.verified
  where result.user_id = p_user
    and result.event_date between make_date(p_year, 1, 1) and make_date(p_year, 12, 31)
  having count(*) > 0;
end $$;

create or replace function app.rank_again() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  if tg_op <> 'INSERT' and old.event_date is not null then
    perform app.rank_player(old.user_id, extract(year from old.event_date)::int);
  end if;
  if tg_op <> 'DELETE' and new.event_date is not null then
    perform app.rank_player(new.user_id, extract(year from new.event_date)::int);
  end if;
  return null;
end $$;
create or replace trigger rank_again after insert or update or delete on career_results
  for each row execute function app.rank_again();

-- Only verified communities count, so that mark moves all who played there.
create or replace function app.rank_community() returns trigger
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.rank_player(user_id, year)
  from (
    select distinct user_id, extract(year from event_date)::int as year from career_results
    where org_id = new.id and event_date is not null
  ) played;
  return null;
end $$;
create or replace trigger rank_community after update of verified on organizations
  for each row when (new.verified <> old.verified) execute function app.rank_community();
