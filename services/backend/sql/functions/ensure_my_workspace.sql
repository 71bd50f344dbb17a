-- The caller's organization. Who has none gets an unverified one of their own: an event must belong to somebody.
create or replace function ensure_my_workspace() returns uuid
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_org uuid;
begin
  -- Two calls at once make one workspace.
  perform pg_advisory_xact_lock(hashtextextended('workspace:' || v_user, 0));
  v_org := get_my_org();
  if v_org is null then
    insert into organizations (name)
    select coalesce(nullif(account.display_name, ''), split_part(person.email, '@', 1), 'My events')
    from auth.users person left join player_accounts account on account.user_id = person.id
    where person.id = v_user
    returning id into v_org;
    insert into org_staff (org_id, user_id) values (v_org, v_user);
  end if;
  return v_org;
end $$;
