-- Sets the deck a player plays for the team here; the player is told, and a checked-in team stays checked in. The
-- client reads status 'set' with the deck, 'not_on_lineup', 'deck_not_theirs' or 'stale' (nobody has that handle).
-- Refuses: not authorized, not_registered.
create or replace function staff_team_deck(p_event uuid, p_team uuid, p_handle text, p_deck_id uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration(p_event, p_team);
  v_user uuid := app.user_by_handle(p_handle);
  v_deck decks;
begin
  if v_user is null then return jsonb_build_object('status', 'stale'); end if;
  if (select team_id from app.place(p_event, v_user)) is distinct from p_team then
    return jsonb_build_object('status', 'not_on_lineup');
  end if;
  select * into v_deck from decks where id = p_deck_id and user_id = v_user;
  if not found then return jsonb_build_object('status', 'deck_not_theirs'); end if;
  perform app.set_event_deck(p_event, p_team, v_user, p_deck_id);
  if v_registration.checked_in_at is not null then
    update team_event_decks set deck = app.deck_ref(v_deck) where event_id = p_event and team_id = p_team
      and user_id = v_user;
  end if;
  perform app.notify(v_user, 'team_event_deck_set', jsonb_build_object(
      'by', coalesce(app.display_name(app.user_id()), 'The desk'), 'deck', v_deck.name, 'eventTitle', title),
    '/?event=' || p_event, app.user_id())
  from community_events where id = p_event;
  return jsonb_build_object('status', 'set', 'deck', app.deck_ref(v_deck));
end $$;
