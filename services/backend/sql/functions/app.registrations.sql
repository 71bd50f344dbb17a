-- A post's registrations in order, with the decks as they are now, after check-in as they were then. Players who
-- cancelled are left out; those whom the organizer dropped stay, with the reason.
create or replace function app.registrations(p_event uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(
      app.person(account) || jsonb_build_object(
        'deck_count', registration.deck_count, 'registered_at', registration.registered_at,
        'decks', jsonb_path_query_array(decks.list, '$[*].name'), 'decks_full', decks.list,
        'checked_in_at', registration.checked_in_at, 'receipt_key', registration.receipt_key,
        'receipt_at', registration.receipt_at, 'paid_at', registration.paid_at, 'dropped_at', registration.dropped_at,
        'drop_reason', registration.drop_reason, 'source', registration.source, 'desk_decks', registration.desk_decks)
      order by registration.registered_at, account.user_id), '[]')
  from public.event_registrations registration
    join public.player_accounts account on account.user_id = registration.user_id
    cross join lateral (
      select coalesce(registration.desk_decks, app.declared_decks(registration)) as list) decks
  where registration.event_id = p_event and not registration.drop_self
$$;
