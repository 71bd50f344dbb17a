-- A deck as its owner sees it.
create or replace function app.own_deck(p_deck public.decks) returns jsonb
language sql stable as $$
  select app.deck_ref(p_deck) || jsonb_build_object('is_public', p_deck.is_public, 'updated_at', p_deck.updated_at,
    'loadout_slot', p_deck.loadout_slot)
$$;
