-- The accounts behind names on a roster: "@handle", a handle, or the name of a profile, also without its accents. Every
-- name gets its row, with nulls when nobody or more than one player is called so.
-- Postgres expects short lists, and would compare every name with every player.
create or replace function resolve_player_accounts(p_names text[]) returns jsonb
language plpgsql security definer set search_path = public, pg_temp set enable_nestloop = off as $$
begin
  perform app.need_user();
  return (
    with asked as materialized (
      select input, nr, typed, lower(typed) as name, app.without_accents(typed) as plain_name
      from unnest(p_names) with ordinality list (input, nr)
        -- Nobody is called by a longer text, and looking at all of it would hold up everybody.
        cross join lateral left(btrim(input), 200) typed),
    -- Grouped before they are joined: a long list may ask for one name again and again, and many players may have it.
    spelled_so as (
      select lower(display_name) as name, min(user_id::text)::uuid as user_id
      from player_accounts group by 1 having count(*) = 1),
    called_so as (
      select app.without_accents(display_name) as plain_name, min(user_id::text)::uuid as user_id
      from player_accounts group by 1 having count(*) = 1)
    select coalesce(jsonb_agg(
        jsonb_build_object('input', input, 'handle', account.handle, 'display_name', account.display_name,
          'avatar_url', account.avatar_url, 'aura_color', account.aura_color) order by nr), '[]')
    from asked left join spelled_so using (name) left join called_so using (plain_name)
      left join player_accounts account
        on account.user_id = coalesce(app.user_by_handle(typed), spelled_so.user_id, called_so.user_id));
end $$;
