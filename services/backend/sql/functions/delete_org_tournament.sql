-- Deletes an event for good, with everything it left behind: ops, points, results, awards, the posts that link it and
-- their registrations. The id stays marked, so that no desk uploads the event again; the mark keeps what no desk could
-- send anew if the event is restored.
-- Refuses: not authorized.
create or replace function delete_org_tournament(p_tid uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need(app.tournament_staff(p_tid)
    or app.is_staff((select org_id from deleted_tournaments where id = p_tid)));
begin
  perform app.lock_event(p_tid);
  insert into deleted_tournaments (id, org_id, name, deleted_by, kept)
  select id, org_id, name, v_user, jsonb_build_object(
    'event', to_jsonb(event) - 'snapshot',
    'practice', exists (select from team_events where tournament_id = id and not ranked),
    'links', (select coalesce(jsonb_agg(link), '[]') from team_links link where tournament_id = id),
    'awards', (select coalesce(jsonb_agg(won), '[]') from player_awards won where tournament_id = id and team_event))
  from tournaments event
  where id = p_tid
  on conflict (id) do nothing;
  delete from tournaments where id = p_tid;
end $$;
