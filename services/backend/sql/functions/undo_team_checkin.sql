-- The team waits again; its entry at the desk stays. Refuses (a sentence) after round 1 and while the team is linked to
-- an entry.
create or replace function undo_team_checkin(p_event uuid, p_team uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration(p_event, p_team);
  v_tournament uuid := (select tournament_id from community_events where id = p_event);
begin
  if app.round1(v_tournament) then raise exception 'Round 1 has started — the check-in stays.'; end if;
  if exists (select from team_links where tournament_id = v_tournament and team_id = p_team) then
    raise exception 'The team is linked to an entry of this event — unlink it first.';
  end if;
  perform app.uncheck_team(p_event, p_team);
end $$;
