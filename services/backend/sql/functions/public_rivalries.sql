-- How the members of two communities did against each other, the most matches first.
create or replace function public_rivalries() returns jsonb
language sql stable security definer set search_path = public, pg_temp as $$
  select jsonb_build_object('rows', coalesce(jsonb_agg(jsonb_build_object(
    'a_slug', a.slug, 'a_name', a.name, 'a_accent', a.accent_color, 'a_wins', met.a_wins,
    'b_slug', b.slug, 'b_name', b.name, 'b_accent', b.accent_color, 'b_wins', met.b_wins,
    'matches', met.matches, 'draws', met.draws) order by met.matches desc, a.slug, b.slug), '[]'))
  from (
      select least(w.org_id, l.org_id) as a, greatest(w.org_id, l.org_id) as b, count(*) as matches,
        count(*) filter (where not is_draw and w.org_id < l.org_id) as a_wins,
        count(*) filter (where not is_draw and w.org_id > l.org_id) as b_wins, count(*) filter (where is_draw) as draws
      from match_records
        join community_members w on w.user_id = winner and w.status = 'approved'
        join community_members l on l.user_id = loser and l.status = 'approved' and l.org_id <> w.org_id
      group by least(w.org_id, l.org_id), greatest(w.org_id, l.org_id)
    ) met
    join organizations a on a.id = met.a and a.verified
    join organizations b on b.id = met.b and b.verified
$$;
