-- The player is here: their decks are fixed as they are now, and a drop is forgotten. False when they never registered.
create or replace function app.checkin(p_event uuid, p_user uuid) returns boolean
language plpgsql as $$
begin
  update public.event_registrations registration
  set checked_in_at = coalesce(checked_in_at, now()),
    desk_decks = coalesce(desk_decks, app.declared_decks(registration)),
    dropped_at = null, drop_reason = null, drop_self = false
  where event_id = p_event and user_id = p_user;
  return found;
end $$;
