-- The only way a password is stored.
create or replace function app.hash_password(p_password text) returns text
language sql volatile set search_path = public, extensions, pg_temp as $$
  select crypt(p_password, gen_salt('bf', 10))
$$;
revoke execute on function app.hash_password from public;
