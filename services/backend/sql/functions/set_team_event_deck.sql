-- The deck the caller plays for their team at an event. Refuses (code: sentence) once the desk has the team.
create or replace function set_team_event_deck(p_event uuid, p_deck_id uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_team_player();
  v_post community_events := app.lock_post(p_event);
  v_place record;
begin
  select * into v_place from app.place(p_event, v_user);
  if v_place.team_name is null then raise exception 'not_registered'; end if;
  if not v_place.waiting then
    raise exception 'checked_in: Your team is with the desk — ask there to change your deck.';
  end if;
  if v_post.status = 'completed' then raise exception 'over: This event is over.'; end if;
  perform app.set_event_deck(p_event, v_place.team_id, v_user, p_deck_id);
end $$;
