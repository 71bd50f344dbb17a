-- Counts over the whole platform. Refuses: not authorized.
create or replace function admin_stats() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  return (
    select jsonb_build_object('orgs', count(*), 'verifiedOrgs', count(*) filter (where verified),
      'pendingOrgs', count(*) filter (where verification_requested_at is not null and not verified),
      'players', (select count(*) from player_accounts), 'events', (select count(*) from community_events),
      'tournaments', (select count(*) from tournaments), 'results', (select count(*) from career_results))
    from organizations);
end $$;
