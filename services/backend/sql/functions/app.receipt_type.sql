-- The picture's type for who may see the receipt: its uploader and the event's staff. Null for everybody else.
create or replace function app.receipt_type(p_event uuid, p_key text) returns text
language sql stable security definer set search_path = public, pg_temp as $$
  select type from receipts
  where key = p_key and event_id = p_event and (user_id = app.user_id() or app.event_staff(event_id))
$$;
