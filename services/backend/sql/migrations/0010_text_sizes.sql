-- What people write about themselves and their events has the size that its screen allows. Only a text that is being
-- written is measured: rows from before stay usable.
create function app.limit_texts() returns trigger language plpgsql set search_path = public, pg_temp as $$
declare
  v_new jsonb := to_jsonb(new);
  v_old jsonb := case when tg_op = 'UPDATE' then to_jsonb(old) else '{}' end;
begin
  for v_at in 0 .. tg_nargs - 1 by 2 loop
    if v_new -> tg_argv[v_at] is distinct from v_old -> tg_argv[v_at]
      and char_length(v_new ->> tg_argv[v_at]) > tg_argv[v_at + 1]::int then
      raise exception '% has more than % characters.', replace(tg_argv[v_at], '_', ' '), tg_argv[v_at + 1]
        using errcode = '22001';
    end if;
  end loop;
  return new;
end $$;

create trigger limit_texts before insert or update on player_accounts for each row execute function app.limit_texts(
  'display_name', '120', 'avatar_url', '2000', 'banner_url', '2000', 'aura_color', '40', 'signature_combo', '400',
  'signature_bey', '4000');
create trigger limit_texts before insert or update on decks for each row execute function app.limit_texts(
  'combos', '12000');
create trigger limit_texts before insert or update on organizations for each row execute function app.limit_texts(
  'name', '120', 'logo_url', '2000', 'banner_url', '2000', 'sponsor_name', '120', 'sponsor_logo_url', '2000',
  'sponsor_url', '2000', 'facebook_url', '2000', 'discord_url', '2000', 'bio', '2000', 'location', '120',
  'accent_color', '40');
create trigger limit_texts before insert or update on community_events for each row execute function app.limit_texts(
  'title', '120', 'blurb', '2000', 'location', '120', 'poster_url', '2000', 'call_time_display', '120',
  'start_time_display', '120');
