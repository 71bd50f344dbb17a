-- Who holds these handles today: a former handle answers with the current one, an unknown one is left out.
create or replace function resolve_handles(p_handles text[]) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return (
    select coalesce(jsonb_agg(jsonb_build_object('input', asked.input, 'handle', account.handle,
        'avatar_url', account.avatar_url, 'aura_color', account.aura_color) order by asked.nr), '[]')
    from unnest(p_handles) with ordinality asked (input, nr)
      join player_accounts account on account.user_id = app.user_by_handle(asked.input));
end $$;
