-- Takes a deck of the caller off the build wall and the public profile.
create or replace function unpublish_deck(p_id uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  update decks set is_public = false where id = p_id and user_id = app.need_user();
end $$;
