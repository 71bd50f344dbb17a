-- Whom a reference means: a player by handle, a community by the address of its page or its id. Null for nobody.
create or replace function app.follow_target(p_type text, p_ref text) returns uuid
language sql stable as $$
  select case p_type
    when 'player' then app.user_by_handle(p_ref)
    when 'community' then (select id from public.organizations where slug = p_ref or id::text = lower(p_ref))
  end
$$;
