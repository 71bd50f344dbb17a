-- Receipts go 15 days after their event, or after their upload when the event has no date. Gives the keys that remain.
create or replace function app.purge_receipts() returns setof text
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  delete from receipts using community_events post
  where post.id = receipts.event_id and greatest(post.event_date, receipts.created_at::date) < current_date - 15;
  return query select key from receipts;
end $$;
revoke execute on function app.purge_receipts from public;
