-- Deletes a deck of the caller; it also leaves the loadout, the build wall and sign-ups that still wait.
create or replace function delete_deck(p_id uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  delete from decks where id = p_id and user_id = v_user;
  if not found then return; end if;
  update event_registrations set deck_ids = array_remove(deck_ids, p_id)
  where user_id = v_user and p_id = any (deck_ids);
end $$;
