-- Gives somebody who signs in by username a new password; returns the username. Refuses: not authorized.
create or replace function admin_reset_org_password(p_user_id uuid, p_password text) returns text
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_username text;
begin
  perform app.need(app.is_admin());
  select username into v_username from profiles where user_id = p_user_id;
  if v_username is null then raise exception 'This account does not sign in by username.'; end if;
  if coalesce(length(p_password), 0) < 6 then raise exception 'The password needs at least 6 characters.'; end if;
  update auth.users set encrypted_password = app.hash_password(p_password), updated_at = now() where id = p_user_id;
  -- Whoever knew the old one is out.
  delete from auth.sessions where user_id = p_user_id;
  return v_username;
end $$;
