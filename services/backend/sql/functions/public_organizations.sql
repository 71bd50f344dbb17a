-- Communities by name, from 2 characters on. Only verified ones have a page.
create or replace function public_organizations(p_query text) returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select coalesce(jsonb_agg(jsonb_build_object('slug', slug, 'name', name, 'logo_url', logo_url,
    'accent_color', accent_color) order by lower(name)), '[]')
  from organizations
  where verified and length(btrim(p_query)) >= 2 and name ilike app.contains(btrim(p_query))
$$;
