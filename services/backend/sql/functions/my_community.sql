-- The community the caller represents or has applied to (status 'approved' or 'pending'). Null without one.
create or replace function my_community() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (
    select jsonb_build_object('org_id', org.id, 'name', org.name, 'slug', org.slug, 'logo_url', org.logo_url,
      'status', member.status, 'tag', org.tag, 'accent', org.accent_color)
    from community_members member join organizations org on org.id = member.org_id
    where member.user_id = v_user);
end $$;
