-- The saved decks of somebody who plays for a team that is signed up for the event. Refuses: not authorized,
-- not_registered.
create or replace function staff_team_member_decks(p_event uuid, p_team uuid, p_handle text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration(p_event, p_team);
  v_user uuid := app.user_by_handle(p_handle);
begin
  perform app.need(app.team_of(v_user) = p_team or (select team_id from app.place(p_event, v_user)) = p_team);
  return jsonb_build_object('decks', (
    select coalesce(jsonb_agg(app.deck_ref(deck) order by deck.created_at, deck.id), '[]') from decks deck
      where user_id = v_user));
end $$;
