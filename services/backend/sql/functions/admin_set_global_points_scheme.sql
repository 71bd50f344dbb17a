-- Saves the whole scheme, fields that this server does not know included. Refuses: not authorized, and points that are no
-- whole numbers, since no event could be recorded with them.
create or replace function admin_set_global_points_scheme(p_scheme jsonb) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  if exists (
    select from jsonb_each(coalesce(p_scheme -> 'placements', '{}')
      || jsonb_build_object('cut', p_scheme -> 'topCut', 'king', p_scheme -> 'swissKing', 'all', p_scheme -> 'attendance'))
    where value <> 'null' and value::text !~ '^-?\d{1,6}$')
  then
    raise exception 'Season points are whole numbers.';
  end if;
  update site_config set points_scheme = p_scheme where id = 1;
end $$;
