import type { SupabaseClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { BackendOptions } from '../createBackend';
import { testBackend, type Person, type TestBackend } from './testBackend';

const PLAYERS = ['ana', 'ben', 'cleo', 'dan', 'eva', 'finn'] as const;
/** hal runs the verified community Harbour, ida the unverified Inland; ada is the platform's administrator. */
const OTHERS = ['hal', 'ida', 'ada'] as const;

type Name = (typeof PLAYERS)[number] | (typeof OTHERS)[number];
export type People = Record<Name, Person> & { visitor: SupabaseClient };

const uuid = (kind: string, nr: number) => `${kind}0000000-0000-0000-0000-00000000000${nr}`;

export const HARBOUR = uuid('a', 1);
export const INLAND = uuid('a', 2);
/** Harbour's event, linked by its post CUP_POST for single players, and an event of Inland. */
export const CUP = uuid('b', 1);
export const INLAND_CUP = uuid('b', 2);
export const CUP_POST = uuid('c', 1);
/** A 3v3 post of Harbour. North (★ ana, ben, the name Zed) and South (★ dan, eva, the name Yan) are signed up. */
export const TEAM_POST = uuid('c', 2);
export const NORTH = uuid('d', 1);
export const SOUTH = uuid('d', 2);
/** Everybody who plays has one deck, "<name>'s deck", as Deck 1. */
export const deckOf = (name: (typeof PLAYERS)[number]) => uuid('e', PLAYERS.indexOf(name));

const HALL = `
  insert into profiles (user_id, role) select id, 'admin' from auth.users where email like 'ada@%';
  insert into player_accounts (user_id, handle, display_name, join_code)
    select id, split_part(email, '@', 1), initcap(split_part(email, '@', 1)), 'KVT-' || upper(left(email, 2)) || '22'
    from auth.users where left(email, 3) not in ('hal', 'ida', 'ada');
  insert into player_handles select handle, user_id from player_accounts;
  insert into decks (id, user_id, name, combos, loadout_slot) values ${PLAYERS.map(
    (name) => `('${deckOf(name)}', (select user_id from player_accounts where handle = '${name}'), '${name}''s deck',
      '[{"blade": "Dran Sword"}]', 1)`,
  ).join()};
  insert into organizations (id, name, verified) values ('${HARBOUR}', 'Harbour', true), ('${INLAND}', 'Inland', false);
  insert into org_staff (org_id, user_id)
    select case when email like 'hal%' then '${HARBOUR}'::uuid else '${INLAND}' end, id from auth.users
    where left(email, 3) in ('hal', 'ida');
  insert into tournaments (id, org_id, name) values ('${CUP}', '${HARBOUR}', 'Cup'), ('${INLAND_CUP}', '${INLAND}', 'Inland Cup');
  insert into community_events (id, org_id, title, tournament_id, team_size) values
    ('${CUP_POST}', '${HARBOUR}', 'Cup', '${CUP}', null), ('${TEAM_POST}', '${HARBOUR}', 'Team Cup', null, 3);
  insert into teams (id, slug, name, name_key) values ('${NORTH}', 'north', 'North', 'north'), ('${SOUTH}', 'south', 'South', 'south');
  insert into team_members (team_id, pos, name, role, user_id)
    select team::uuid, pos, name, role, (select user_id from player_accounts where handle = lower(name))
    from (values ('${NORTH}', 1, 'Ana', 'captain'), ('${NORTH}', 2, 'Ben', 'player'), ('${NORTH}', 3, 'Zed', 'player'),
      ('${SOUTH}', 1, 'Dan', 'captain'), ('${SOUTH}', 2, 'Eva', 'player'), ('${SOUTH}', 3, 'Yan', 'player')) seat (team, pos, name, role);
  insert into team_registrations (event_id, team_id, registered_by)
    select '${TEAM_POST}', team_id, user_id from team_members where role = 'captain'`;

type Reply = { data: unknown; error: { code: string; message: string } | null };

export type Case = {
  when: string;
  /** Everything before the last request must succeed; the last one's answer is looked at. */
  steps: ((people: People) => PromiseLike<Reply>)[];
} & ({ gives: unknown } | { refuses: string });

/** A backend with the hall described above in it. */
export async function openHall(options?: Partial<BackendOptions>): Promise<{ backend: TestBackend; people: People }> {
  const backend = await testBackend(options);
  const people = { visitor: backend.visitor() } as People;
  for (const name of [...PLAYERS, ...OTHERS]) people[name] = await backend.signedUp(name);
  await backend.database.exec(HALL);
  return { backend, people };
}

let backend: TestBackend;

/** Runs each case in the hall described above, which is as new every time. */
export function casesInTheHall(cases: Case[]) {
  let people: People;
  beforeAll(async () => void ({ backend, people } = await openHall()));
  afterAll(() => backend.close());

  test.each(cases)('$when', async ({ steps, ...expected }) => {
    await backend.database.exec('begin');
    try {
      for (const step of steps.slice(0, -1)) expect((await step(people)).error).toBeNull();
      const { data, error } = await steps.at(-1)!(people);
      if ('refuses' in expected) expect(`${error?.code} ${error?.message}`).toContain(expected.refuses);
      else expect({ data, error }).toEqual({ data: expected.gives, error: null });
    } finally {
      await backend.database.exec('rollback');
    }
  });
}

/** A step that arranges or reads rows past all rights. */
export const sql = (text: string) => async (): Promise<Reply> => {
  // The request before it left its role in the transaction.
  await backend.database.exec('reset role');
  return { data: await backend.sql(text), error: null };
};
