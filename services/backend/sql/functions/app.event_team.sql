-- One signed-up team as the desk sees it.
create or replace function app.event_team(p_registration public.team_registrations) returns jsonb
language sql stable as $$
  select app.team_counts(p_registration.event_id, team.id) || jsonb_build_object(
    'team', app.team_ref(team) || jsonb_build_object('registered_org', (
      select jsonb_build_object('id', org.id, 'name', org.name) from public.organizations org
        where org.id = team.registered_org)),
    'plays_for', app.plays_for(team.id),
    'registered_by', (
      select jsonb_build_object('handle', handle, 'display_name', display_name)
      from public.player_accounts where user_id = p_registration.registered_by),
    'created_at', p_registration.created_at, 'receipt_key', payment.receipt_key, 'receipt_at', payment.receipt_at,
    'paid_at', payment.paid_at, 'checked_in_at', p_registration.checked_in_at, 'entry_id', p_registration.entry_id,
    'lineup', coalesce(app.lineup_items(p_registration.lineup, null), '[]'),
    'lineup_saved', p_registration.lineup_saved,
    'pending_invites', app.pending_invites(team.id)) || members.lists
  from public.teams team
    left join public.team_payments payment on payment.event_id = p_registration.event_id
      and payment.team_id = team.id
    cross join lateral (
      select jsonb_build_object(
        'members', coalesce(jsonb_agg(jsonb_build_object('pos', member.pos, 'name', member.name, 'role', member.role,
            'handle', account.handle, 'display_name', account.display_name, 'account', account.user_id is not null,
            'deck', app.event_deck(p_registration.event_id, team.id, member.user_id) - 'id') order by member.pos),
              '[]'),
        'joined_after', coalesce(jsonb_agg(jsonb_build_object('name', member.name, 'handle', account.handle,
          'joined_at', member.joined_at)
            order by member.pos) filter (where member.joined_at > p_registration.checked_in_at
              and place.team_id is distinct from team.id), '[]'),
        'conflicts', coalesce(jsonb_agg(jsonb_build_object('name', member.name, 'handle', account.handle,
          'team', place.team_name,
          'moved', place.moved) order by member.pos) filter (where place.team_name is not null
              and place.team_id is distinct from team.id), '[]')
        ) as lists
      from public.team_members member
        left join public.player_accounts account on account.user_id = member.user_id
        cross join lateral app.place(p_registration.event_id, member.user_id) place
      where member.team_id = team.id
    ) members
  where team.id = p_registration.team_id
$$;
