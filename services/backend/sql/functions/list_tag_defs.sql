-- The tags that decorate players everywhere. Everybody may ask.
create or replace function list_tag_defs() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select coalesce(jsonb_agg(to_jsonb(tag) order by tag.slug), '[]') from tag_defs tag
$$;
