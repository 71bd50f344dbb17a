-- The decks a player declared for an event, as they are in the player's library now.
create or replace function app.declared_decks(p_registration public.event_registrations) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(app.deck(deck) order by picked.nr), '[]')
  from unnest(p_registration.deck_ids) with ordinality picked (id, nr)
    join public.decks deck on deck.id = picked.id
$$;
