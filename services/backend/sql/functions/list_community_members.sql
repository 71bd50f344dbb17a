-- A community's members by name. Only its staff see who waits for approval.
create or replace function list_community_members(p_org uuid) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_staff boolean;
begin
  perform app.need_user();
  v_staff := app.is_staff(p_org);
  return (
    select coalesce(jsonb_agg(app.person(account)
      || jsonb_build_object('status', member.status, 'joined_at', member.joined_at)
        order by lower(account.display_name), account.handle), '[]')
    from community_members member join player_accounts account on account.user_id = member.user_id
    where member.org_id = p_org and (member.status = 'approved' or v_staff));
end $$;
