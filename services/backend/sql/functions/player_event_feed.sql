-- The events board as the signed-in player sees it, with their own sign-up; the earliest date first.
create or replace function player_event_feed() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
        'id', post.id, 'org_name', org.name, 'title', post.title, 'blurb', post.blurb, 'location', post.location,
        'event_date', post.event_date, 'poster_url', post.poster_url, 'tournament_id', post.tournament_id,
        'status', post.status,
        'going_count', (select count(*) from event_registrations where event_id = post.id and dropped_at is null),
        'am_going', mine.user_id is not null, 'my_decks', coalesce(mine.deck_count, 0),
        'my_deck_ids', coalesce(mine.deck_ids, '{}'), 'decks_played', post.decks_played,
        'downpayment_required', post.downpayment_required, 'receipt_required', post.receipt_required,
        'prereg_opens_at', post.prereg_opens_at, 'prereg_closes_at', post.prereg_closes_at,
        'call_time_display', post.call_time_display, 'start_time_display', post.start_time_display,
        'my_receipt_at', mine.receipt_at, 'my_dropped_at', mine.dropped_at,
        'my_drop_self', coalesce(mine.drop_self, false), 'my_checked_in_at', mine.checked_in_at,
        'prereg_locked_at', post.prereg_locked_at, 'prereg_open', app.prereg_open(post), 'team_size', post.team_size)
      || case when post.team_size is null then '{}' else jsonb_build_object(
        'team_prereg_open', app.prereg_open(post),
        'teams_count', (select count(*) from team_registrations where event_id = post.id),
        'reserve_required', post.reserve_required,
        -- Nobody signs up for an event that is over.
        'my_team', case when post.status <> 'completed' then app.my_feed_team(post.id, v_user) end) end
      order by post.event_date nulls last, post.created_at), '[]')
    from community_events post
      join organizations org on org.id = post.org_id
      left join event_registrations mine on mine.event_id = post.id and mine.user_id = v_user
    where post.published);
end $$;
