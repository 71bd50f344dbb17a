-- The two best of every community's season.
create or replace function public_qualifiers() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select jsonb_build_object('rows', coalesce(jsonb_agg(jsonb_build_object('org_slug', org.slug, 'org_name', org.name,
    'org_accent', org.accent_color, 'handle', best.handle, 'name', account.display_name,
    'avatar_url', account.avatar_url, 'aura_color', account.aura_color, 'rnk', best.rnk, 'points', best.points)
      order by lower(org.name), org.id, best.rnk), '[]'))
  from organizations org
    cross join lateral (
      select handle, points, row_number() over (order by points desc, handle) as rnk
      from app.season_ladder(app.shown_season(org.id))
      where points > 0
      order by rnk
      limit 2
    ) best
    join player_accounts account on account.handle = best.handle
  where org.verified
$$;
