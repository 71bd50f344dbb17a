-- Makes a tag, or replaces the one with this slug. Refuses: not authorized.
create or replace function admin_upsert_tag_def(p_slug text, p_label text, p_emoji text, p_hue text) returns void
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  if coalesce(p_slug !~ '^[a-z][a-z0-9_]{1,19}$', true) then
    raise exception 'A tag''s short name has 2 to 20 characters: a to z, 0 to 9 and _, a letter first.';
  end if;
  insert into tag_defs (slug, label, emoji, hue)
  values (p_slug, coalesce(nullif(btrim(p_label), ''), p_slug), nullif(btrim(p_emoji), ''), nullif(btrim(p_hue), ''))
  on conflict (slug) do update set label = excluded.label, emoji = excluded.emoji, hue = excluded.hue;
end $$;
