-- Who may do what, decided here and nowhere else.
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

-- The platform or a verified community knows who the caller is.
create or replace function app.is_trusted() returns boolean
language sql stable security definer set search_path = public, pg_temp as $$
  select app.is_admin() or exists (
    select from org_staff staff join organizations org on org.id = staff.org_id and org.verified
    where staff.user_id = app.user_id())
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
create policy watch on tournaments for select to anon using (app.tournament_published(id));

grant select on tournaments to authenticated;
grant insert (id, org_id, name, status, format, scoring_rules, tiebreaker_chain, snapshot, public_slug),
  update (id, org_id, name, status, format, scoring_rules, tiebreaker_chain, snapshot, public_slug)
  on tournaments to authenticated;
create policy staff on tournaments for all to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));

-- Ops are added and read; nothing changes or removes one.
grant select, insert on op_log to authenticated;
create policy staff_read on op_log for select to authenticated
  using ((select app.is_admin()) or tournament_id in (select app.my_tournaments()));
create policy staff_add on op_log for insert to authenticated
  with check ((select app.is_admin()) or tournament_id in (select app.my_tournaments()));

grant select on organizations to authenticated;
grant update (name, logo_url, accent_color, sponsor_name, sponsor_logo_url, sponsor_url, verification_requested_at)
  on organizations to authenticated;
create policy staff on organizations for all to authenticated
  using ((select app.is_admin()) or id in (select app.my_orgs()));

-- Whether a post is published is the platform's word, and whether sign-up is closed the procedures'.
grant select on community_events to authenticated;
grant insert (id, org_id, title, blurb, location, event_date, poster_url, tournament_id, status, decks_played,
    downpayment_required, receipt_required, prereg_opens_at, prereg_closes_at, call_time_display, start_time_display,
    team_size, event_format, reserve_required),
  update (title, blurb, location, event_date, poster_url, tournament_id, status, ended_by_event, decks_played,
    downpayment_required, receipt_required, prereg_opens_at, prereg_closes_at, call_time_display, start_time_display,
    team_size, event_format, reserve_required),
  delete on community_events to authenticated;
create policy staff_read on community_events for select to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));
create policy staff_change on community_events for update to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));
create policy staff_delete on community_events for delete to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));
create policy verified_staff_post on community_events for insert to authenticated
  with check ((select app.is_admin()) or (org_id in (select app.my_orgs()) and app.org_verified(org_id)));

grant select, insert (org_id, id, display_name), update (display_name) on players to authenticated;
create policy staff on players for all to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));

grant select on points_ledger to authenticated;
create policy staff_read on points_ledger for select to authenticated
  using ((select app.is_admin()) or org_id in (select app.my_orgs()));

grant select (handle, display_name) on player_accounts to authenticated;
create policy everybody on player_accounts for select to authenticated using (true);

grant select on profiles to authenticated;
create policy own on profiles for select to authenticated using (user_id = (select app.user_id()));

grant select on seasons to anon, authenticated;
create policy everybody on seasons for select to anon, authenticated using (true);

grant select (id, sponsor_name, sponsor_logo_url, sponsor_url, updated_at) on site_config to anon, authenticated;
grant update (sponsor_name, sponsor_logo_url, sponsor_url, updated_at) on site_config to authenticated;
create policy everybody on site_config for select to anon, authenticated using (true);
create policy admins on site_config for update to authenticated using ((select app.is_admin()));
