-- Organizers and administrators, those who wait for verification first. Refuses: not authorized.
create or replace function admin_list_accounts() returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
begin
  perform app.need(app.is_admin());
  return (
    select coalesce(jsonb_agg(jsonb_build_object('user_id', person.id, 'email', person.email, 'role', profile.role,
      'org_id', org.id, 'org_name', org.name, 'verified', coalesce(org.verified, false),
      'username', profile.username, 'verification_requested_at', org.verification_requested_at)
        order by org.verification_requested_at is null or org.verified, lower(org.name), person.email), '[]')
    from auth.users person
      left join profiles profile on profile.user_id = person.id
      left join org_staff staff on staff.user_id = person.id
      left join organizations org on org.id = staff.org_id
    where staff.user_id is not null or profile.role in ('admin', 'organizer'));
end $$;
