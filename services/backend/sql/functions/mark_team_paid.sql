-- Notes that a team has paid, or takes the note back. Refuses: not authorized, not_registered.
create or replace function mark_team_paid(p_event uuid, p_team uuid, p_paid boolean) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_registration team_registrations := app.staff_registration(p_event, p_team);
begin
  insert into team_payments (event_id, team_id, paid_at) values (p_event, p_team, case when p_paid then now() end)
  on conflict (event_id, team_id) do update
    set paid_at = case when p_paid then coalesce(team_payments.paid_at, now()) end;
end $$;
