-- Attaches the team's payment screenshot, uploaded by the caller for this event. For the captain and whoever signed the
-- team up. Refuses: not_registered, not authorized.
create or replace function set_team_receipt(p_event uuid, p_team uuid, p_key text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_by uuid;
begin
  select registered_by into v_by from team_registrations where event_id = p_event and team_id = p_team;
  if not found then raise exception 'not_registered'; end if;
  perform app.need(v_user in (v_by, app.captain_of(p_team)));
  if not exists (select from receipts where key = p_key and event_id = p_event and user_id = v_user) then
    raise exception 'not_your_upload: That screenshot was not uploaded by you for this event.';
  end if;
  insert into team_payments (event_id, team_id, receipt_key, receipt_at) values (p_event, p_team, p_key, now())
  on conflict (event_id, team_id) do update set receipt_key = excluded.receipt_key, receipt_at = excluded.receipt_at;
end $$;
