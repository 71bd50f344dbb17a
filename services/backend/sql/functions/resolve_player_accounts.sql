-- The accounts behind names on a roster: "@handle", a handle, or the exact name of a profile. Every name gets its row,
-- with nulls when nobody or more than one player is called so.
create or replace function resolve_player_accounts(p_names text[]) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return (
    select coalesce(jsonb_agg(
        jsonb_build_object('input', asked.input, 'handle', account.handle, 'display_name', account.display_name,
          'avatar_url', account.avatar_url, 'aura_color', account.aura_color) order by asked.nr), '[]')
    from unnest(p_names) with ordinality asked (input, nr)
      left join player_accounts account on account.user_id = coalesce(app.user_by_handle(asked.input), (
        select min(namesake.user_id::text)::uuid from player_accounts namesake
        where lower(namesake.display_name) = lower(btrim(asked.input))
        having count(*) = 1)));
end $$;
