-- Attaches a payment screenshot that the caller uploaded for this event. Refuses before they are registered: the app
-- keeps the key and tries again.
create or replace function set_my_receipt(p_event uuid, p_key text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  if not exists (select from receipts where key = p_key and event_id = p_event and user_id = v_user) then
    raise exception 'That screenshot was not uploaded by you for this event.';
  end if;
  update event_registrations set receipt_key = p_key, receipt_at = now()
  where event_id = p_event and user_id = v_user and dropped_at is null;
  if not found then raise exception 'Register for the event first.'; end if;
end $$;
