-- The client reads 'approved' (joined at once) or 'pending' (the application waits), and the refusals "profile first"
-- and "already_member: <community>"; with p_switch the old community is left in the same step.
create or replace function join_community(p_org uuid, p_switch boolean default false) returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_profile();
  v_other text;
  v_status text;
begin
  perform app.lock_player(v_user);
  select org.name into v_other
  from community_members member join organizations org on org.id = member.org_id
  where member.user_id = v_user and member.org_id <> p_org;
  if v_other is not null and not p_switch then raise exception 'already_member: %', v_other; end if;

  insert into community_members (user_id, org_id, status)
  select v_user, id, case join_policy when 'open' then 'approved' else 'pending' end
  from organizations where id = p_org
  on conflict (user_id) do update set
    org_id = excluded.org_id, joined_at = excluded.joined_at, status = excluded.status
    -- A second tap on the same community keeps the first answer.
    where community_members.org_id <> excluded.org_id;
  select status into v_status from community_members where user_id = v_user and org_id = p_org;
  if v_status is null then raise exception 'This community is gone.'; end if;
  return v_status;
end $$;
