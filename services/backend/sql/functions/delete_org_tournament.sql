-- Deletes an event for good, with everything it left behind: ops, points, results, awards, the posts that link it and
-- their registrations. The id stays marked, so that no desk uploads the event again.
-- Refuses: not authorized.
create or replace function delete_org_tournament(p_tid uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need(app.tournament_staff(p_tid)
    or app.is_staff((select org_id from deleted_tournaments where id = p_tid)));
begin
  perform app.lock_event(p_tid);
  insert into deleted_tournaments (id, org_id, name, deleted_by)
  select id, org_id, name, v_user from tournaments where id = p_tid
  on conflict (id) do nothing;
  delete from tournaments where id = p_tid;
end $$;
