-- Likes a public deck or takes the like back; returns how many like it now. The owner is told of the first time.
create or replace function toggle_deck_like(p_deck uuid) returns int
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_deck decks;
begin
  select * into v_deck from decks where id = p_deck and (is_public or user_id = v_user);
  if not found then raise exception 'This deck is no longer on the build wall.'; end if;
  delete from deck_likes where deck_id = p_deck and user_id = v_user;
  if not found then
    insert into deck_likes (deck_id, user_id) values (p_deck, v_user) on conflict do nothing;
    if v_deck.user_id <> v_user then
      perform app.notify(v_deck.user_id, 'like', jsonb_build_object('deckName', v_deck.name),
        '/@' || app.handle_of(v_user), v_user, 'like:' || p_deck || ':' || v_user);
    end if;
  end if;
  return (select count(*) from deck_likes where deck_id = p_deck);
end $$;
