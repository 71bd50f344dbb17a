-- Saves a deck of the caller, a new one without an id, and returns it. Parts may be unknown to the catalog or repeated.
-- Refuses with a sentence.
create or replace function upsert_deck(p_id uuid, p_name text, p_combos jsonb, p_public boolean) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_name text := app.tidy(p_name);
  v_deck decks;
begin
  if coalesce(v_name, '') = '' then raise exception 'Your deck needs a name.'; end if;
  if char_length(v_name) > 40 then raise exception 'A deck''s name has at most 40 characters.'; end if;
  if jsonb_typeof(p_combos) is distinct from 'array' or jsonb_array_length(p_combos) <> 3
    or exists (select from jsonb_array_elements(p_combos) bey where jsonb_typeof(bey) <> 'object' or bey = '{}') then
    raise exception 'A deck has three beys.';
  end if;
  -- A desk cannot take longer names into an event.
  if exists (
    select from jsonb_array_elements(p_combos) bey cross join jsonb_each_text(bey) part
    where char_length(part.value) > 60) then
    raise exception 'A part''s name has at most 60 characters.';
  end if;

  -- Of two new decks at once only one can be the eighth.
  perform pg_advisory_xact_lock(hashtextextended('decks:' || v_user, 0));
  if p_id is null then
    if (select count(*) >= 8 from decks where user_id = v_user) then
      raise exception 'You can keep 8 decks — delete one first.';
    end if;
    insert into decks (user_id, name, combos, is_public) values (v_user, v_name, p_combos, coalesce(p_public, false))
    returning * into v_deck;
  else
    update decks set name = v_name, combos = p_combos, is_public = coalesce(p_public, is_public), updated_at = now()
    where id = p_id and user_id = v_user
    returning * into v_deck;
    if not found then raise exception 'This deck is gone — save it as a new one.'; end if;
  end if;
  return app.own_deck(v_deck);
end $$;
