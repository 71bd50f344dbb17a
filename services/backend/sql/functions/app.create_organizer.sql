-- Somebody who signs in by username, with their organization, verified at once. Administrators only.
create or replace function app.create_organizer(p_email text, p_password text, p_org_name text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid;
  v_org uuid;
begin
  perform app.need(app.is_admin());
  insert into auth.users (email, encrypted_password) values (p_email, app.hash_password(p_password))
  on conflict (email) do nothing
  returning id into v_user;
  if v_user is null then raise exception 'This username is taken.'; end if;
  insert into profiles (user_id, role, username) values (v_user, 'organizer', split_part(p_email, '@', 1));
  insert into organizations (name) values (p_org_name) returning id into v_org;
  insert into org_staff (org_id, user_id) values (v_org, v_user);
  perform admin_set_org_verified(v_org, true);
end $$;
