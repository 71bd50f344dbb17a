-- Which decks the caller brings to events: Deck 1 and Deck 2, null for an empty slot. Refuses with a sentence.
create or replace function set_my_loadout(p_slot1 uuid, p_slot2 uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  if p_slot1 = p_slot2 then raise exception 'Pick two different decks.'; end if;
  if exists (
    select from unnest(array[p_slot1, p_slot2]) slot
    where slot is not null and not exists (select from decks where id = slot and user_id = v_user)) then
    raise exception 'Pick decks from your own list.';
  end if;
  update decks set loadout_slot = null where user_id = v_user and loadout_slot is not null;
  update decks set loadout_slot = case id when p_slot1 then 1 else 2 end where id in (p_slot1, p_slot2);
end $$;
