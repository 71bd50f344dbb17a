-- Communities, who runs them, and the two site-wide records.

create table organizations (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  slug text unique,
  logo_url text,
  accent_color text,
  verified boolean not null default false,
  verification_requested_at timestamptz,
  sponsor_name text,
  sponsor_logo_url text,
  sponsor_url text constraint organizations_sponsor_url_ck check (sponsor_url ~* '^https?://'),
  tag text,
  banner_url text,
  bio text,
  location text,
  facebook_url text constraint organizations_facebook_url_ck check (facebook_url ~* '^https?://'),
  discord_url text constraint organizations_discord_url_ck check (discord_url ~* '^https?://'),
  -- 'open': whoever asks is a member at once; 'apply': the staff decide.
  join_policy text not null default 'apply' check (join_policy in ('open', 'apply')),
  created_at timestamptz not null default now()
);

create table org_staff (
  org_id uuid not null references organizations on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  role text not null default 'owner' check (role in ('owner', 'moderator')),
  primary key (org_id, user_id)
);
create index org_staff_user on org_staff (user_id);

create table profiles (
  user_id uuid primary key references auth.users on delete cascade,
  role text
);

create table site_config (
  id int primary key check (id = 1),
  sponsor_name text,
  sponsor_logo_url text,
  sponsor_url text constraint site_config_sponsor_url_ck check (sponsor_url ~* '^https?://'),
  points_scheme jsonb,
  updated_at timestamptz not null default now()
);
insert into site_config (id) values (1);

create table seasons (
  id uuid primary key default gen_random_uuid(),
  org_id uuid not null references organizations on delete cascade,
  name text not null,
  starts_on date,
  ends_on date,
  active boolean not null default true
);
create index seasons_org on seasons (org_id);
