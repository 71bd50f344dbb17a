-- The client reads 'lifted' (the mark is gone; the desk uploads the event again) or 'none' (it was not deleted).
-- Refuses: not authorized.
create or replace function undelete_tournament(p_id uuid) returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_org uuid := (select org_id from deleted_tournaments where id = p_id);
begin
  perform app.need_user();
  if v_org is null then return 'none'; end if;
  perform app.need(app.is_staff(v_org));
  delete from deleted_tournaments where id = p_id;
  return 'lifted';
end $$;
