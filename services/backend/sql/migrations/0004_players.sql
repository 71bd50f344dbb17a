-- Player profiles and what belongs to them: handles, decks, follows, notices, their community.

create table player_accounts (
  user_id uuid primary key references auth.users on delete cascade,
  handle text not null unique constraint player_accounts_handle_ck check (handle ~ '^[a-z0-9_]{3,20}$'),
  display_name text not null,
  tagline text constraint player_accounts_tagline_ck check (char_length(tagline) <= 80),
  avatar_url text,
  banner_url text,
  aura_color text,
  signature_combo text,
  signature_bey jsonb,
  verified boolean not null default false,
  tags text[] not null default '{}',
  join_code text not null unique,
  suspended boolean not null default false,
  handle_changes int not null default 0,
  created_at timestamptz not null default now()
);
create index player_accounts_name on player_accounts (lower(display_name));

-- Every handle ever held, the current one included: nobody else can take it.
create table player_handles (
  handle text primary key,
  user_id uuid not null references player_accounts on delete cascade
);
create index player_handles_user on player_handles (user_id);

create table tag_defs (
  slug text primary key constraint tag_defs_slug_ck check (slug ~ '^[a-z][a-z0-9_]{1,19}$'),
  label text not null,
  emoji text,
  hue text
);

create table decks (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  name text not null check (char_length(name) <= 40),
  combos jsonb not null default '[]',
  is_public boolean not null default false,
  loadout_slot int check (loadout_slot in (1, 2)),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
create index decks_user on decks (user_id, created_at);
create unique index decks_loadout on decks (user_id, loadout_slot);
create index decks_public on decks (id) where is_public;

create table deck_likes (
  deck_id uuid not null references decks on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  primary key (deck_id, user_id)
);
create index deck_likes_user on deck_likes (user_id);

create table catalog_parts (
  part_type text not null check (
    part_type in ('blade', 'ratchet_blade', 'lock_chip', 'main_blade', 'metal_blade', 'over_blade', 'assist_blade',
      'ratchet', 'bit', 'ratchet_bit')
  ),
  name text not null,
  image_url text,
  notes text,
  attribute text,
  primary key (part_type, name)
);

create table notifications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  type text not null,
  meta jsonb not null default '{}',
  link text,
  actor uuid references auth.users on delete set null,
  read boolean not null default false,
  created_at timestamptz not null default clock_timestamp(),
  -- Names what caused the notice, so that it goes out only once.
  source_key text unique
);
create index notifications_user on notifications (user_id, created_at desc);
create index notifications_unread on notifications (user_id) where not read;
create index notifications_actor on notifications (actor);

create table push_devices (
  token text primary key,
  user_id uuid not null references auth.users on delete cascade,
  build int,
  seen_at timestamptz not null default now()
);
create index push_devices_user on push_devices (user_id);

create table follows (
  user_id uuid not null references auth.users on delete cascade,
  target_type text not null check (target_type in ('player', 'community')),
  target_id uuid not null,
  primary key (user_id, target_type, target_id)
);
create index follows_target on follows (target_id, target_type);

create table community_members (
  user_id uuid primary key references player_accounts on delete cascade,
  org_id uuid not null references organizations on delete cascade,
  status text not null check (status in ('approved', 'pending')),
  joined_at timestamptz not null default now()
);
create index community_members_org on community_members (org_id, status);
