-- Shows a deck of the caller on the build wall and on the public profile.
create or replace function publish_deck(p_id uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  update decks set is_public = true where id = p_id and user_id = app.need_user();
end $$;
