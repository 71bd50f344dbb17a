-- The decks a player brings to events, Deck 1 first, public or not: for organizers. Refuses: not authorized.
create or replace function player_loadout_by_handle(p_handle text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_organizer());
  return app.loadout(app.user_by_handle(p_handle));
end $$;
