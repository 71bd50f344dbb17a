-- What a desk must know about sign-up. rsvp_sig changes with everything that list_event_registrations shows.
create or replace function app.prereg_status(p_event uuid) returns jsonb
language sql stable as $$
  select jsonb_build_object(
    'status', post.status, 'tournament_id', post.tournament_id, 'prereg_locked_at', post.prereg_locked_at,
    'prereg_open', app.prereg_open(post), 'prereg_opens_at', post.prereg_opens_at,
    'prereg_closes_at', post.prereg_closes_at,
    'accepting', app.prereg_accepting(post),
    'going', (select count(*) from public.event_registrations where event_id = p_event and dropped_at is null),
    'rsvp_sig', md5(app.registrations(p_event)::text))
  from public.community_events post
  where post.id = p_event
$$;
