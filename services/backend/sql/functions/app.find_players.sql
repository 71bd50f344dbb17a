-- Players whose name or handle contains the text, at most 20. The desk takes the first one for a typed "@handle", so
-- the best match comes first.
create or replace function app.find_players(p_query text) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(app.person(best) order by nr), '[]')
  from (
    select account as best, row_number() over (
        order by account.user_id is not distinct from holder desc, lower(account.display_name) = typed desc,
          starts_with(account.handle, typed) or starts_with(lower(account.display_name), typed) desc,
          account.handle) as nr
    from app.canon_handle(p_query) typed
      cross join app.user_by_handle(p_query) holder
      join public.player_accounts account on account.user_id = holder or account.handle like app.contains(typed)
        or account.display_name ilike app.contains(typed)
    where typed <> ''
    order by nr
    limit 20
  ) found
$$;
