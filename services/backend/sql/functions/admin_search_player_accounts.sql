-- Players by handle, name or email address, from 2 characters on, at most 30. Refuses: not authorized.
create or replace function admin_search_player_accounts(p_query text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_text text := btrim(p_query);
begin
  perform app.need(app.is_admin());
  if coalesce(length(v_text), 0) < 2 then return '[]'; end if;
  return (
    select coalesce(jsonb_agg(app.account(found.account) || jsonb_build_object('user_id', found.id,
      'email', found.email, 'suspended', (found.account).suspended) order by (found.account).handle), '[]')
    from (
      select account, person.id, person.email
      from player_accounts account join auth.users person on person.id = account.user_id
      where account.user_id = app.user_by_handle(v_text) or account.handle like app.contains(app.canon_handle(v_text))
        or account.display_name ilike app.contains(v_text) or person.email ilike app.contains(v_text)
      -- Whoever is asked for by the whole handle is never cut off.
      order by account.user_id is distinct from app.user_by_handle(v_text), account.handle
      limit 30
    ) found);
end $$;
