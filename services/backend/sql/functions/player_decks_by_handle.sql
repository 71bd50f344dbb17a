-- A player's public decks. loadout_slot comes in both spellings: one screen of the client passes rows on as they are.
create or replace function player_decks_by_handle(p_handle text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return (
    select coalesce(jsonb_agg(app.deck(deck) || jsonb_build_object('loadout_slot', loadout_slot,
      'loadoutSlot', loadout_slot) order by created_at, id), '[]')
    from decks deck
    where user_id = app.user_by_handle(p_handle) and is_public);
end $$;
