-- When the event was deleted; null when it was not, and for everybody but the staff of its organization.
create or replace function tournament_deleted_at(p_id uuid) returns timestamptz
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need_user();
  return (select deleted_at from deleted_tournaments where id = p_id and app.is_staff(org_id));
end $$;
