-- The teams that signed up for a post, in order, and whether sign-up is open. Refuses: not authorized.
create or replace function list_event_teams(p_event uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.event_staff(p_event));
  return (
    select jsonb_build_object('event_id', post.id,
      'gate', jsonb_build_object('open', app.prereg_open(post), 'accepting', app.prereg_accepting(post),
        'status', post.status,
        'tournament_id', post.tournament_id, 'locked_at', coalesce(post.prereg_locked_at, post.prereg_closed_at),
        'opens_at', post.prereg_opens_at, 'closes_at', post.prereg_closes_at, 'reserve_required', post.reserve_required,
        'downpayment', post.downpayment_required),
      'teams', (
        select coalesce(jsonb_agg(app.event_team(registration) order by registration.created_at, registration.team_id),
          '[]')
        from team_registrations registration
        where registration.event_id = p_event))
    from community_events post
    where post.id = p_event);
end $$;
