-- Takes as long for an account without a password or a wrong one, so that nobody learns which addresses have one.
create or replace function app.password_matches(p_password text, p_hash text) returns boolean
language sql volatile set search_path = public, extensions, pg_temp as $$
  select coalesce(crypt(p_password, coalesce(p_hash, gen_salt('bf', 10))) = p_hash, false)
$$;
revoke execute on function app.password_matches from public;
