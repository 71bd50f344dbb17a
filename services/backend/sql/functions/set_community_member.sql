-- The staff's answer to a member or an application: 'approve' or 'remove'. Refuses: not authorized.
create or replace function set_community_member(p_org uuid, p_handle text, p_action text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_player uuid := app.user_by_handle(p_handle);
begin
  perform app.need(app.is_staff(p_org));
  if p_action = 'remove' then
    delete from community_members where user_id = v_player and org_id = p_org;
  elsif p_action = 'approve' then
    update community_members set status = 'approved', joined_at = now()
    where user_id = v_player and org_id = p_org and status = 'pending';
    if not found and not exists (select from community_members where user_id = v_player and org_id = p_org) then
      raise exception 'The application was withdrawn or declined.';
    end if;
  end if;
end $$;
