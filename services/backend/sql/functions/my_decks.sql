-- The caller's decks, the oldest first.
create or replace function my_decks() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (
    select coalesce(jsonb_agg(app.own_deck(deck) order by created_at, id), '[]') from decks deck
    where user_id = v_user);
end $$;
