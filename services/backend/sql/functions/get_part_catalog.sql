-- Every part a bey can be made of, by type and name.
create or replace function get_part_catalog() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select coalesce(jsonb_agg(to_jsonb(part) order by part_type, name), '[]') from catalog_parts part
$$;
