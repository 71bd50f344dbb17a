-- The desk put the player on a team of its own making, called p_to_label. The client reads status 'moved' with the team
-- left, or 'none' when the player was on no online lineup here. Refuses: not authorized.
create or replace function move_team_event_player(p_event uuid, p_handle text, p_to_label text) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_from text;
begin
  perform app.need(app.event_staff(p_event));
  perform app.lock_post(p_event);
  v_from := app.take_player(p_event, app.user_by_handle(p_handle), null, left(app.tidy(p_to_label), 40));
  return jsonb_build_object('status', case when v_from is null then 'none' else 'moved' end, 'from', v_from);
end $$;
