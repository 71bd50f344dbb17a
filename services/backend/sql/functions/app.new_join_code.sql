-- A free check-in code such as "KVT-7QF2".
create or replace function app.new_join_code() returns text
language plpgsql as $$
declare
  v_code text;
begin
  loop
    select 'KVT-' || string_agg(substr('ABCDEFGHJKLMNPQRSTUVWXYZ23456789', 1 + floor(random() * 32)::int, 1), '')
    into v_code from generate_series(1, 4);
    exit when not exists (select from public.player_accounts where join_code = v_code);
  end loop;
  return v_code;
end $$;
