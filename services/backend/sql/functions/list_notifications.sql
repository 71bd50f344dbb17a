-- The caller's newest notices.
create or replace function list_notifications(p_limit int default 30) returns jsonb
language plpgsql security definer set search_path = public, pg_temp as $$
declare
  v_user uuid := app.need_user();
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object('id', notice.id, 'type', notice.type, 'meta', notice.meta,
      'link', notice.link, 'read', notice.read, 'created_at', notice.created_at, 'actor_handle', actor.handle,
      'actor_name', actor.display_name, 'actor_avatar', actor.avatar_url, 'actor_aura', actor.aura_color)
        order by notice.created_at desc), '[]')
    from (
        select * from notifications where user_id = v_user order by created_at desc limit greatest(p_limit, 0)
      ) notice
      left join player_accounts actor on actor.user_id = notice.actor);
end $$;
