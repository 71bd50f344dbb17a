-- Who showed this code at the desk, with the decks declared for the event ('rsvp'), else the ones they always bring
-- ('loadout'). A registered player is checked in at once: the desk shows them as here from this answer alone.
-- decks_played: how many decks the event plays, or fewer, if they signed up with fewer.
-- Null when nobody has the code. Refuses: not authorized.
create or replace function checkin_player_by_code(p_tournament uuid, p_code text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid;
  v_post community_events;
  v_registered boolean := false;
  v_declared jsonb;
  v_deck_count int;
  v_loadout jsonb;
begin
  perform app.need(app.tournament_staff(p_tournament));
  v_user := app.user_by_code(p_code);
  if v_user is null then return null; end if;
  select post.* into v_post
  from community_events post left join event_registrations mine on mine.event_id = post.id and mine.user_id = v_user
  where post.tournament_id = p_tournament
  order by mine.user_id is null, post.created_at
  limit 1;
  v_registered := app.checkin(v_post.id, v_user);
  select nullif(desk_decks, '[]'), deck_count into v_declared, v_deck_count from event_registrations
  where event_id = v_post.id and user_id = v_user;
  v_loadout := nullif(app.loadout(v_user), '[]');
  return (
    select app.person(account) || jsonb_build_object(
      'registered', v_registered, 'checked_in', v_registered, 'decks', coalesce(v_declared, v_loadout),
      'deck_source', case when v_declared is not null then 'rsvp' when v_loadout is not null then 'loadout'
        else 'none' end,
      'decks_played', least(v_post.decks_played, v_deck_count))
    from player_accounts account
    where user_id = v_user);
end $$;
