-- The organization the caller runs: a verified one first, then the oldest. Null makes the console a player's app.
create or replace function get_my_org() returns uuid
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (
    select org.id from org_staff staff join organizations org on org.id = staff.org_id
    where staff.user_id = v_user
    order by org.verified desc, org.created_at, org.id
    limit 1);
end $$;
