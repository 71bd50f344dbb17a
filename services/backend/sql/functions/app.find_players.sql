-- Players whose name or handle contains the text, at most 20: "Nunez" finds Núñez, too. The desk takes the first one for
-- a typed "@handle", so the best match comes first.
create or replace function app.find_players(p_query text) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(app.person(best) order by nr), '[]')
  from (
    select account as best, row_number() over (
        order by account.user_id is not distinct from holder desc, name = typed desc,
          starts_with(account.handle, typed) or starts_with(name, typed) desc, account.handle) as nr
    from app.without_accents(app.canon_handle(p_query)) typed
      cross join app.contains(typed) pattern
      cross join app.user_by_handle(p_query) holder
      cross join public.player_accounts account
      cross join lateral (select app.without_accents(account.display_name) as name) plain
    where typed <> ''
      and (account.user_id = holder or account.handle like pattern or name like pattern)
    order by nr
    limit 20
  ) found
$$;
