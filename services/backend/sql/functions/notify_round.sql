-- Tells the players of a round whom they meet and where, once a round however often a desk asks. Only handles on the
-- event's roster are told. The client reads status 'sent', 'not_paired' (the round is not here yet: it asks again) or
-- 'not_linked' (no post announces the event: it never asks again). Refuses: not authorized.
create or replace function notify_round(
  p_tournament_id uuid, p_round_id text, p_round_no int, p_label text, p_items jsonb
) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_post uuid;
  v_roster uuid[];
begin
  perform app.need(app.tournament_staff(p_tournament_id));
  select id into v_post from community_events where tournament_id = p_tournament_id order by created_at limit 1;
  if v_post is null then return jsonb_build_object('status', 'not_linked'); end if;
  if not exists (select from app.standing_rounds(p_tournament_id) round where round ->> 'roundId' = p_round_id) then
    return jsonb_build_object('status', 'not_paired');
  end if;
  select array_agg(app.user_by_handle(handle)) into v_roster from app.roster_handles(p_tournament_id) handle;
  perform app.notify(player.user_id, 'pairing',
    jsonb_strip_nulls(jsonb_build_object('round', p_label, 'title', event.name, 'vs', player.vs,
      'table', player.first_table, 'bye', player.bye, 'orgName', org.name, 'orgLogo', org.logo_url)),
    '/?event=' || v_post, null, 'round:' || p_tournament_id || ':' || p_round_id || ':' || player.user_id)
  from tournaments event
    join organizations org on org.id = event.org_id
    cross join (
      -- Who plays two decks has two matches: "vs Ben and Table 5 vs Cem".
      select user_id, bool_and(bye) as bye, (array_agg(table_no order by place))[1] as first_table,
        string_agg(case when place > 1 then coalesce('Table ' || table_no || ' vs ', '') else '' end || vs, ' and '
          order by place) as vs
      from (
        select user_id, bye, match ->> 'vs' as vs, (match ->> 'table')::int as table_no,
          row_number() over (partition by user_id order by bye, nr) as place
        from jsonb_array_elements(p_items) with ordinality item (match, nr)
          cross join jsonb_array_elements_text(match -> 'h') with ordinality named (handle, handle_nr)
          cross join lateral (
            select app.user_by_handle(handle) as user_id, coalesce((match ->> 'bye')::boolean, false) as bye
          ) side
        where nr <= 256 and handle_nr <= 6
      ) matches
      group by user_id
    ) player
  where event.id = p_tournament_id and player.user_id = any (v_roster);
  return jsonb_build_object('status', 'sent');
end $$;
