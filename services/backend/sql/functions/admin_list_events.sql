-- All posts of all organizations, the newest first. Refuses: not authorized.
create or replace function admin_list_events() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  return (
    select coalesce(jsonb_agg(jsonb_build_object('id', post.id, 'org_name', org.name, 'title', post.title,
      'blurb', post.blurb, 'event_date', post.event_date, 'location', post.location, 'status', post.status,
      'published', post.published, 'tournament_id', post.tournament_id, 'poster_url', post.poster_url,
      'created_at', post.created_at) order by post.created_at desc, post.id), '[]')
    from community_events post join organizations org on org.id = post.org_id);
end $$;
