-- Signs the caller up for a post, or changes the decks they declared. Whom the organizer dropped stays out.
-- Refuses with sentences that the app shows.
create or replace function register_for_event(p_event uuid, p_deck_count int default 1, p_deck_ids uuid[] default null)
returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_profile();
  v_post community_events;
  v_mine event_registrations;
  -- Nobody has more decks. The desk reads all that are named here, again and again.
  v_decks uuid[] := array(select unnest(p_deck_ids) limit 8);
  v_going boolean;
begin
  -- Whoever closes sign-up meanwhile waits, or we see that it is closed.
  select * into v_post from community_events where id = p_event for share;
  if not found or not v_post.published then raise exception 'This event is no longer on the board.'; end if;
  select * into v_mine from event_registrations where event_id = p_event and user_id = v_user;
  v_going := v_mine.user_id is not null and v_mine.dropped_at is null;

  if v_mine.dropped_at is not null and not v_mine.drop_self then
    raise exception 'The organizer took you off the list — ask them.';
  end if;
  if v_post.status = 'completed' then raise exception 'This event is over.'; end if;
  if v_mine.checked_in_at is not null then
    raise exception 'You are checked in — ask the desk to change your decks.';
  end if;
  if not app.prereg_open(v_post) then raise exception 'Pre-registration is closed — register at the desk.'; end if;
  if not (v_going and v_post.status = 'upcoming') then
    if v_post.team_size is not null then raise exception 'This is a team event: sign up with your team.'; end if;
    if v_post.prereg_opens_at > now() then raise exception 'Pre-registration is not open yet.'; end if;
    if not app.prereg_accepting(v_post) then
      raise exception 'Pre-registration is closed — register at the desk.';
    end if;
  end if;
  if exists (
    select from unnest(v_decks) picked where not exists (select from decks where id = picked and user_id = v_user)) then
    raise exception 'Pick decks from your own list.';
  end if;

  insert into event_registrations (event_id, user_id, deck_count, deck_ids)
  values (p_event, v_user, coalesce(p_deck_count, 1), v_decks)
  on conflict (event_id, user_id) do update set
    deck_count = excluded.deck_count, deck_ids = excluded.deck_ids,
    -- Who cancelled and comes back stands in line again.
    registered_at = case when event_registrations.drop_self then excluded.registered_at
      else event_registrations.registered_at end,
    dropped_at = null, drop_self = false;
end $$;
