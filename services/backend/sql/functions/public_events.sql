-- The events board, the earliest date first, with the sponsor of the community, else of the platform.
create or replace function public_events() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select coalesce(jsonb_agg(jsonb_build_object('id', post.id, 'slug', post.slug, 'org_name', org.name,
    'title', post.title, 'blurb', post.blurb, 'location', post.location, 'event_date', post.event_date,
    'poster_url', post.poster_url, 'tournament_id', post.tournament_id, 'status', post.status,
    'downpayment_required', post.downpayment_required, 'prereg_opens_at', post.prereg_opens_at,
    'prereg_closes_at', post.prereg_closes_at, 'call_time_display', post.call_time_display,
    'start_time_display', post.start_time_display, 'team_size', post.team_size,
    'sponsor_name', coalesce(org.sponsor_name, site.sponsor_name),
    'sponsor_logo_url', case when org.sponsor_name is null then site.sponsor_logo_url else org.sponsor_logo_url end)
      order by post.event_date nulls last, post.created_at), '[]')
  from community_events post
    join organizations org on org.id = post.org_id
    cross join site_config site
  where post.published
$$;
