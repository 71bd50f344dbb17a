-- Leaves the community, or withdraws the application.
create or replace function leave_community(p_org uuid) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  delete from community_members where user_id = v_user and org_id = p_org;
end $$;
