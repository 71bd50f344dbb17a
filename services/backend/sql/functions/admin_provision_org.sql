-- Makes an organization for the user with this email address; returns its id. Refuses: not authorized.
create or replace function admin_provision_org(p_email text, p_org_name text) returns uuid
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid;
  v_org uuid;
begin
  perform app.need(app.is_admin());
  select id into v_user from auth.users where email = lower(btrim(p_email));
  if v_user is null then raise exception 'Nobody signs in with this email address.'; end if;
  if coalesce(app.tidy(p_org_name), '') = '' then raise exception 'The organization needs a name.'; end if;
  insert into organizations (name) values (app.tidy(p_org_name)) returning id into v_org;
  insert into org_staff (org_id, user_id) values (v_org, v_user);
  return v_org;
end $$;
