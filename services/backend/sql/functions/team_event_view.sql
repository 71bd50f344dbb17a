-- The caller's team at an event, with members, decks and lineup. Null without a team.
create or replace function team_event_view(p_event uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_mine jsonb := app.my_entry(p_event, v_user);
  v_team uuid := v_mine #>> '{team,id}';
begin
  if v_team is null then return null; end if;
  return app.team_counts(p_event, v_team) || jsonb_build_object(
    'team', v_mine -> 'team', 'plays_for', app.plays_for(v_team), 'member', v_mine -> 'member',
    'registered', v_mine -> 'registered',
    'can_cancel', v_mine -> 'can_cancel', 'can_manage', v_mine -> 'can_manage', 'lineup', v_mine -> 'lineup',
    'pending_invites', app.pending_invites(v_team))
    || (
      select jsonb_build_object('registered_by', app.handle_of(max(registered_by::text)::uuid),
        'checked_in_at', max(checked_in_at))
      from team_registrations
      where event_id = p_event and team_id = v_team)
    || jsonb_build_object('members', (
      select coalesce(jsonb_agg(jsonb_build_object(
          'pos', member.pos, 'name', member.name, 'role', member.role, 'handle', account.handle,
          'display_name', account.display_name,
          'account', account.user_id is not null, 'me', coalesce(member.user_id = v_user, false),
          'deck', app.event_deck(p_event, v_team, member.user_id),
          'moved_to', case when place.moved and place.team_id is distinct from v_team then place.team_name end)
            order by member.pos), '[]')
      from team_members member
        left join player_accounts account on account.user_id = member.user_id
        cross join lateral app.place(p_event, member.user_id) place
      where member.team_id = v_team));
end $$;
