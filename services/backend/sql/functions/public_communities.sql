-- Verified communities, those first whose members have battled most.
create or replace function public_communities() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select jsonb_build_object('rows', coalesce(jsonb_agg(jsonb_build_object('slug', slug, 'name', name, 'tag', tag,
    'location', location, 'logo_url', logo_url, 'accent_color', accent_color, 'events', events, 'competed', competed)
      order by competed desc, events desc, lower(name)), '[]'))
  from organizations org
    cross join lateral (
      select count(*) as events from community_events where org_id = org.id and published) posted
    cross join lateral (
      select count(*) as competed from community_members member
      where member.org_id = org.id and member.status = 'approved'
        and exists (select from career_results where user_id = member.user_id)) played
  where verified
$$;
