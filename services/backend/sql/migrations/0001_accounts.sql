-- Roles that requests run as, and who can sign in. A hosted database brings both along, so nothing here touches what
-- it finds.

do $$
declare v_role text;
begin
  foreach v_role in array array['anon', 'authenticated', 'service_role'] loop
    if not exists (select from pg_roles where rolname = v_role) then
      execute format('create role %I nologin noinherit', v_role);
    end if;
  end loop;
end $$;

create extension if not exists pgcrypto;
create schema if not exists app;

do $$
begin
  if to_regclass('auth.users') is not null then return; end if;
  create schema if not exists auth;

  create table auth.users (
    id uuid primary key default gen_random_uuid(),
    -- Lower case: two spellings of one address are one account.
    email text unique check (email = lower(email)),
    -- Null for who signs in with Google only.
    encrypted_password text,
    raw_user_meta_data jsonb not null default '{}',
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now(),
    last_sign_in_at timestamptz
  );

  create table auth.identities (
    provider text not null,
    provider_id text not null,
    user_id uuid not null references auth.users on delete cascade,
    created_at timestamptz not null default now(),
    primary key (provider, provider_id)
  );
  create index identities_user on auth.identities (user_id);

  create table auth.sessions (
    id uuid primary key default gen_random_uuid(),
    user_id uuid not null references auth.users on delete cascade,
    created_at timestamptz not null default now()
  );
  create index sessions_user on auth.sessions (user_id);

  -- Tokens lie here as hashes only.
  create table auth.refresh_tokens (
    token_hash text primary key,
    session_id uuid not null references auth.sessions on delete cascade,
    created_at timestamptz not null default now(),
    used_at timestamptz
  );
  create index refresh_tokens_session on auth.refresh_tokens (session_id);
end $$;
