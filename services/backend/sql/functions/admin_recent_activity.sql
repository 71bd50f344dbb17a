-- The newest players, organizations and events. Refuses: not authorized.
create or replace function admin_recent_activity() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  return (
    select coalesce(jsonb_agg(to_jsonb(item) order by at desc), '[]')
    from (
      (select 'player' as type, display_name as label, '@' || handle as sub, created_at as at from player_accounts
        order by created_at desc limit 20)
      union all
      (select 'org', name, case when verified then 'verified' end, created_at from organizations
        order by created_at desc limit 20)
      union all
      (select 'event', event.name, org.name, event.created_at
        from tournaments event join organizations org on org.id = event.org_id
        order by event.created_at desc limit 20)
      order by at desc
      limit 20
    ) item);
end $$;
