-- A player's team at an event with the invitations from teams that are signed up for it. Null without both.
create or replace function app.my_feed_team(p_event uuid, p_user uuid) returns jsonb
language sql stable as $$
  select coalesce(mine, app.team_counts(p_event, null) || jsonb_build_object('team', null, 'my_role', null,
      'member', false, 'registered', false, 'registered_by_me', false, 'can_cancel', false, 'can_manage', false,
      'my_deck_id', null, 'deck_open', false, 'on_lineup', false, 'checked_in', false, 'receipt_at', null,
      'paid', false, 'lineup', null, 'moved', false))
    || jsonb_build_object('invites', coalesce(invites, '[]'))
  from app.my_entry(p_event, p_user) mine
    cross join (
      select jsonb_agg(jsonb_build_object('team', app.team_ref(team), 'by', app.handle_of(invite.invited_by),
        'role', invite.role, 'checked_in', registration.checked_in_at is not null) order by invite.created_at)
        as invites
      from public.team_invites invite
        join public.teams team on team.id = invite.team_id
        join public.team_registrations registration on registration.team_id = team.id
          and registration.event_id = p_event
      where invite.user_id = p_user and invite.state = 'open'
    ) waiting
  where mine is not null or invites is not null
$$;
