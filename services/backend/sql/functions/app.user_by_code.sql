-- Whose check-in code this is, as typed or scanned: "KVT-7QF2", "kvt 7qf2", "7QF2".
create or replace function app.user_by_code(p_code text) returns uuid
language sql stable as $$
  select user_id from public.player_accounts
  where join_code = 'KVT-' || upper((regexp_match(p_code, '^\s*(?:kvt)?[\s-]*([a-z0-9]{4})\s*$', 'i'))[1])
$$;
