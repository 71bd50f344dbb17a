-- Players whose name or handle contains the text, at most 20. The desk takes the first one for a typed "@handle", so
-- the best match comes first.
create or replace function search_player_accounts(p_query text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_handle text := app.canon_handle(p_query);
  v_holder uuid := app.user_by_handle(p_query);
begin
  perform app.need_user();
  if coalesce(v_handle, '') = '' then return '[]'; end if;
  return (
    select coalesce(jsonb_agg(app.person(best) order by nr), '[]')
    from (
      select account as best, row_number() over (
          order by account.user_id is not distinct from v_holder desc, lower(account.display_name) = v_handle desc,
            starts_with(account.handle, v_handle) or starts_with(lower(account.display_name), v_handle) desc,
              account.handle) as nr
      from player_accounts account
      where account.user_id = v_holder or account.handle like app.contains(v_handle)
        or account.display_name ilike app.contains(v_handle)
      order by nr
      limit 20
    ) found);
end $$;
