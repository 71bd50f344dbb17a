-- Receipts go 15 days after their event, and no sooner after their upload. An event without a date was on the day on
-- which its round 1 was paired; without that, too, they stay until its post is completed. Gives the keys that remain.
create or replace function app.purge_receipts() returns setof text
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  delete from receipts using community_events post
  where post.id = receipts.event_id and receipts.created_at::date < current_date - 15
    and coalesce(coalesce(post.event_date, post.prereg_closed_at::date) < current_date - 15, post.status = 'completed');
  return query select key from receipts;
end $$;
revoke execute on function app.purge_receipts from public;
