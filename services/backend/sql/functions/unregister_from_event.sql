-- The caller will not come. Refuses once they are checked in.
create or replace function unregister_from_event(p_event uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  if exists (
    select from event_registrations where event_id = p_event and user_id = v_user
      and checked_in_at is not null for update) then
    raise exception 'You are checked in — leaving? Tell the desk.';
  end if;
  update event_registrations set dropped_at = now(), drop_self = true, deck_ids = '{}'
  where event_id = p_event and user_id = v_user and dropped_at is null;
end $$;
