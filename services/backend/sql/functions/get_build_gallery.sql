-- The build wall: public decks, those with the most likes first.
create or replace function get_build_gallery(p_limit int default 30) returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select coalesce(jsonb_agg(jsonb_build_object('deck_id', build.id, 'name', build.name, 'combos', build.combos,
      'likes', build.likes,
      'liked', exists (select from deck_likes where deck_id = build.id and user_id = app.user_id()))
    || app.person(build.owner) order by build.nr), '[]')
  from (
    select deck.id, deck.name, deck.combos, owner, liked.likes,
      row_number() over (order by liked.likes desc, deck.updated_at desc, deck.id) as nr
    from decks deck
      join player_accounts owner on owner.user_id = deck.user_id
      cross join lateral (select count(*) as likes from deck_likes where deck_id = deck.id) liked
    where deck.is_public
    order by nr
    -- Visitors may ask, too: thousands of decks would hold up everybody.
    limit greatest(least(p_limit, 100), 0)
  ) build
$$;
