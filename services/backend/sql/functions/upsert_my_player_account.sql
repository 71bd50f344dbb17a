-- Saves the caller's profile and returns it; the first save makes it. An own former handle can always be taken back.
-- The client looks for "handle is already taken" and "only change your handle 3 times"; other refusals are shown as
-- they are. Left out, p_signature_bey keeps the stored bey; {} clears it.
create or replace function upsert_my_player_account(
  p_handle text, p_display_name text, p_tagline text, p_avatar_url text, p_banner_url text, p_aura_color text,
  p_signature_combo text, p_signature_bey jsonb default null
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
  v_handle text := app.canon_handle(p_handle);
  v_name text := app.tidy(p_display_name);
  v_old player_accounts;
  v_new player_accounts;
  v_combo text := nullif(btrim(p_signature_combo), '');
  v_bey jsonb := nullif(p_signature_bey, '{}');
begin
  if v_handle !~ '^[a-z0-9_]{3,20}$' or v_handle is null then
    raise exception 'A handle has 3 to 20 characters: a to z, 0 to 9 and _.';
  end if;
  if coalesce(v_name, '') = '' then raise exception 'Your profile needs a name.'; end if;
  if char_length(btrim(p_tagline)) > 80 then raise exception 'A tagline has at most 80 characters.'; end if;
  if jsonb_typeof(v_bey) <> 'object' then raise exception 'A signature bey is a list of parts.'; end if;

  perform pg_advisory_xact_lock(hashtextextended('handle:' || v_handle, 0));
  select * into v_old from player_accounts where user_id = v_user for update;
  if exists (select from player_handles where handle = v_handle and user_id is distinct from v_user) then
    raise exception 'That handle is already taken.';
  end if;
  if v_old.handle <> v_handle and v_old.handle_changes >= 3
    and not exists (select from player_handles where handle = v_handle) then
    raise exception 'You can only change your handle 3 times.';
  end if;

  if v_bey is not null then
    -- Every card shows the text only, so it always says what the bey is made of.
    select string_agg(v_bey ->> slot, ' · ' order by nr) into v_combo
    from unnest(array['blade', 'lockChip', 'mainBlade', 'overBlade', 'metalBlade', 'assistBlade', 'ratchet', 'bit'])
      with ordinality slots (slot, nr)
    where v_bey ->> slot <> '';
  elsif v_old.signature_bey is not null then
    if p_signature_bey is null then
      v_bey := v_old.signature_bey;
      v_combo := v_old.signature_combo;
    else
      v_combo := null;
    end if;
  end if;

  insert into player_accounts (user_id, handle, display_name, tagline, avatar_url, banner_url, aura_color,
    signature_combo, signature_bey, join_code)
  values (v_user, v_handle, v_name, nullif(btrim(p_tagline), ''), nullif(p_avatar_url, ''), nullif(p_banner_url, ''),
    nullif(p_aura_color, ''), v_combo, v_bey, coalesce(v_old.join_code, app.new_join_code()))
  on conflict (user_id) do update set
    handle = excluded.handle, display_name = excluded.display_name, tagline = excluded.tagline,
    avatar_url = excluded.avatar_url, banner_url = excluded.banner_url, aura_color = excluded.aura_color,
    signature_combo = excluded.signature_combo, signature_bey = excluded.signature_bey,
    handle_changes = player_accounts.handle_changes
      + (not exists (select from player_handles where handle = excluded.handle))::int
  returning * into v_new;
  insert into player_handles (handle, user_id) values (v_handle, v_user) on conflict (handle) do nothing;
  return app.account(v_new);
end $$;
