-- What places and titles pay in season points, as it was saved. Null: the usual table.
create or replace function get_global_points_scheme() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return (select points_scheme from site_config);
end $$;
