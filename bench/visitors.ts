/*
 * Fills one hall with laptops, players and judges, lets it run, reads its slowest answers, and
 * reads them again after rounds of attacks. The same hall stays open through both parts, so the
 * first figures have to be taken before the strangers come.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { openBackend, signUpPlayer, startKorvanta } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';
import { openHall } from './visitors/hall';
import { openStrangers } from './visitors/strangers';

/** SECONDS=60 npm run bench -- visitors takes ten minutes. */
const SECONDS = Number(process.env.SECONDS ?? 5);
const PLAYERS = 200;
/**
 * The row names in `readHall` spell this number out and have to change with it.
 */
const LAPTOPS = 6;

/** A full hall behind one address, by itself and with four visitors who mean harm. */
export async function run(): Promise<BenchRow[]> {
  const korvanta = await startKorvanta();
  const { address, administrator } = korvanta;
  const hall = openHall(address);
  try {
    for (let nr = 0; nr < LAPTOPS; nr++) void hall.openDesk(await openBackend(address, administrator));
    // A failed sign-up lowers the count and does not end the run: with 198 accounts made, the row
    // says 198 and the hall goes on with those.
    const players = await Promise.allSettled(
      Array.from({ length: PLAYERS }, (_, nr) => signUpPlayer(address, `player${nr}`)),
    );
    const signedUp = players.flatMap((made) => (made.status === 'fulfilled' ? [made.value] : []));
    // Numbers 0 and 1 of each five mistype, which makes 80 of 200. All sign-ins are over before
    // the first player's phone opens.
    const signedIn = await Promise.all(signedUp.map((player, nr) => signIn(player, nr % 5 < 2)));
    for (const player of signedUp) void hall.openPlayer(player);
    await hall.openJudges();
    await sleep(SECONDS * 1000);
    const alone = readHall('in a full hall', hall);

    const strangers = await openStrangers(address);
    let memory = 0;
    // Memory is sampled every 200 ms and only while the attacks run, so a shorter peak can slip
    // through between two samples.
    const watching = setInterval(async () => (memory = Math.max(memory, await korvanta.memory())), 200);
    for (let round = 0; round < strangers.rounds; round++) await strangers.attack(round, SECONDS);
    clearInterval(watching);
    return [
      { name: `${PLAYERS} people sign up at once`, value: signedUp.length, unit: 'accounts', aim: `all ${PLAYERS}` },
      {
        name: 'they come within five seconds, and two of five mistype twice',
        value: signedIn.filter(Boolean).length,
        unit: 'get in',
        aim: 'all of them',
      },
      ...alone,
      ...readHall('with four visitors who mean harm', hall),
      { name: 'the most memory that Korvanta took', value: memory, unit: 'MB', aim: 'at most 2500' },
    ];
  } finally {
    // The rows are already worked out by now, so calls cut off by closing do not show up in them.
    // The hall closes first because it depends on the backend.
    hall.close();
    await korvanta.end();
  }
}

/** Whether the right password lets them in at once. */
async function signIn({ auth, account }: Awaited<ReturnType<typeof signUpPlayer>>, mistypes: boolean) {
  const { username: email, password } = account;
  await sleep(Math.random() * 5000);
  // The slips go out one after the other and their answers are ignored. Only the right password
  // afterwards decides, so somebody locked out by the mistakes counts as not let in.
  if (mistypes) for (const slip of ['a slip', 'another']) await auth.signInWithPassword({ email, password: slip });
  return (await auth.signInWithPassword({ email, password })).error === null;
}

function readHall(when: string, { slowest, refused, dropped }: ReturnType<typeof openHall>): BenchRow[] {
  return [
    { name: `${when}: the slowest tap of 30 judges`, value: slowest.tap(), unit: 'ms', aim: 'at most 1000' },
    { name: 'the slowest list of matches', value: slowest.list(), unit: 'ms', aim: 'at most 1000' },
    { name: 'the slowest answer to the ops of 6 laptops', value: slowest.op(), unit: 'ms', aim: 'at most 2000' },
    { name: 'phones dropped, and calls refused', value: dropped() + refused(), unit: 'times', aim: 'never' },
  ];
}
