-- A signed-up team as the event's staff manage it; null when it is not signed up. Refuses: not authorized.
create or replace function staff_team_view(p_event uuid, p_team uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.event_staff(p_event));
  return (
    select app.team_counts(p_event, p_team) || jsonb_build_object(
      'team', app.team_ref(team) || jsonb_build_object('logo_follows_org', team.status = 'active'
        and team.logo_url is null),
      'admin', app.is_admin(), 'can_rename', app.is_admin() or team.status = 'active'
        and app.is_staff(team.registered_org),
      'team_size', team.team_size, 'checked_in_at', registration.checked_in_at, 'entry_id', registration.entry_id,
      'round1', app.round1(post.tournament_id),
      'finished', post.status = 'completed' or cardinality(app.crowned(post.tournament_id)) > 0,
      'pending_invites', app.pending_invites(p_team),
      'members', (
        select coalesce(jsonb_agg(jsonb_build_object('pos', member.pos, 'name', member.name, 'role', member.role,
            'handle', account.handle, 'display_name', account.display_name, 'account', account.user_id is not null,
            'on_lineup', case when account.user_id is not null then place.team_id is not distinct from p_team
              else registration.checked_in_at is null
                or registration.lineup @> jsonb_build_array(jsonb_build_object('name', member.name)) end,
            'deck', app.event_deck(p_event, p_team, member.user_id)) order by member.pos), '[]')
        from team_members member
          left join player_accounts account on account.user_id = member.user_id
          cross join lateral app.place(p_event, member.user_id) place
        where member.team_id = p_team))
    from team_registrations registration
      join teams team on team.id = registration.team_id
      join community_events post on post.id = registration.event_id
    where registration.event_id = p_event and registration.team_id = p_team);
end $$;
