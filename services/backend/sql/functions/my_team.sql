-- The caller's team with its sign-ups, and the invitations that wait for an answer.
create or replace function my_team() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return jsonb_build_object('team', (
      select app.team_ref(team) || jsonb_build_object(
        'my_role', me.role, 'my_pos', me.pos, 'can_manage', app.can_manage(team.id, v_user),
        'plays_for', app.plays_for(team.id),
        'members', (
          select jsonb_agg(jsonb_build_object('pos', member.pos, 'name', member.name, 'role', member.role,
            'handle', account.handle,
            'display_name', account.display_name, 'avatar_url', account.avatar_url, 'joined_at', member.joined_at)
                order by member.pos)
          from team_members member left join player_accounts account on account.user_id = member.user_id
          where member.team_id = team.id),
        -- Who declined stays in the list while the team cannot ask them again.
        'invites', (
          select coalesce(jsonb_agg(jsonb_build_object('handle', account.handle, 'display_name', account.display_name,
              'role', invite.role, 'declined', invite.state = 'declined') order by invite.created_at), '[]')
          from team_invites invite join player_accounts account on account.user_id = invite.user_id
          where invite.team_id = team.id
            and (invite.state = 'open' or invite.state = 'declined'
              and invite.answered_at > now() - interval '7 days')),
        'registrations', (
          select coalesce(jsonb_agg(
              app.team_counts(post.id, team.id)
                || jsonb_build_object('event', post.id, 'title', post.title, 'date', post.event_date,
                'open', app.prereg_accepting(post), 'checked_in', registration.checked_in_at is not null,
                'has_payment', exists (
                  select from team_payments
                  where event_id = post.id and team_id = team.id and coalesce(paid_at, receipt_at) is not null),
                'my_deck', app.event_deck(post.id, team.id, v_user) - 'combos',
                'lineup', app.lineup_items(registration.lineup, v_user),
                'on_lineup', state.on_lineup, 'moved', place.moved is true and not state.on_lineup,
                'deck_open', state.on_lineup and registration.checked_in_at is null)
              order by post.event_date, post.created_at), '[]')
          from team_registrations registration
            join community_events post on post.id = registration.event_id and post.status <> 'completed'
            cross join lateral app.place(post.id, v_user) place
            cross join lateral (select place.team_id is not distinct from team.id as on_lineup) state
          where registration.team_id = team.id))
      from team_members me join teams team on team.id = me.team_id
      where me.user_id = v_user),
    'invites', (
      select coalesce(jsonb_agg(jsonb_build_object(
          'team', app.team_ref(team) || jsonb_build_object('member_count',
            (select count(*) from team_members where team_id = team.id)),
          'invited_by', case when inviter.handle is not null
            then jsonb_build_object('handle', inviter.handle, 'display_name', inviter.display_name) end,
          'role', invite.role, 'created_at', invite.created_at, 'events', signed_up.waiting,
          'checked_in_events', signed_up.checked_in)
          order by invite.created_at desc), '[]')
      from team_invites invite
        join teams team on team.id = invite.team_id
        left join player_accounts inviter on inviter.user_id = invite.invited_by
        cross join lateral (
          select
            coalesce(jsonb_agg(jsonb_build_object('id', post.id, 'title', post.title, 'date', post.event_date,
                'open', app.prereg_accepting(post))
                  order by post.event_date) filter (where registration.checked_in_at is null), '[]') as waiting,
            coalesce(jsonb_agg(jsonb_build_object('id', post.id, 'title', post.title) order by post.event_date)
              filter (where registration.checked_in_at is not null), '[]') as checked_in
          from team_registrations registration join community_events post on post.id = registration.event_id
          where registration.team_id = team.id and post.status <> 'completed'
        ) signed_up
      where invite.user_id = v_user and invite.state = 'open'));
end $$;
