import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { fetchCloudTournament, listCloudTournaments, type CloudEventRef } from '../../src/backend/events/tournaments';
import { finalPlaces } from '../../src/engine/bracket/finalPlaces';
import type { LiveSnapshot } from '../../src/engine/feed/liveSnapshot';
import { replayOpLog } from '../../src/engine/fold/replayOpLog';
import { findEntry } from '../../src/engine/model/findInEvent';
import { seededRandom } from '../../src/engine/model/seededRandom';
import { matchResult } from '../../src/engine/standings/matchResult';
import { rankStandings } from '../../src/engine/standings/rankStandings';
import { signedIn } from '../kit/signedInAs';
import {
  killBrowser,
  openBackend,
  openBrowserProfile,
  press,
  signIn,
  startKorvanta,
  storedOps,
  sync,
  type Korvanta,
} from './kit';

vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);

/** DAY=long plays the whole day; SEED gives other results. */
const { DAY = 'short', SEED = 'Saturday' } = process.env;
const { players, rounds, topCut } =
  DAY === 'long' ? { players: 32, rounds: 5, topCut: 8 } : { players: 8, rounds: 3, topCut: 4 };

const NAMES = (
  'Ana Ben Cem Dia Eva Fay Gil Hal Ivo Jon Kai Lea Max Nia Oki Pam ' +
  'Quy Rui Sam Tia Udo Vik Wes Xia Yui Zoe Aki Bea Cyd Dov Eli Flo'
)
  .split(' ')
  .slice(0, players);

type Finish = 'Spin' | 'Over' | 'Burst' | 'Xtreme';
const POINTS: Record<Finish, number> = { Spin: 1, Over: 2, Burst: 2, Xtreme: 3 };
const WINS: Finish[][] = [
  ['Xtreme', 'Spin'],
  ['Over', 'Burst'],
  ['Burst', 'Over'],
  ['Spin', 'Xtreme'],
];
const LOSSES: Finish[][] = [[], ['Spin'], ['Over'], ['Xtreme']];

const pointsOf = (finishes: readonly Finish[]) => finishes.reduce((sum, finish) => sum + POINTS[finish], 0);

let korvanta: Korvanta;
const profiles = ['first', 'second'].map((name) => mkdtempSync(join(tmpdir(), `korvanta-${name}-`)));
const laptops: BrowserContext[] = [];
/** What nobody foresaw: there must be none of it. */
const crashes: Error[] = [];

beforeAll(async () => {
  korvanta = await startKorvanta();
});
afterAll(async () => {
  await Promise.all(laptops.map((laptop) => laptop.close()));
  await korvanta?.end();
  for (const profile of profiles) rmSync(profile, { recursive: true, force: true });
});

async function openLaptop(nr: number): Promise<Page> {
  const laptop = await openBrowserProfile(profiles[nr]!);
  laptops[nr] = laptop;
  const page = await laptop.newPage();
  page.on('pageerror', (error) => crashes.push(error));
  // When a sync takes long, it asks whether to go on alone.
  page.on('dialog', (question) => void question.accept());
  await page.goto(korvanta.address);
  return page;
}

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

type Pair = [a: string, b: string];
type Shown = { pair: Pair; score: string | null };
const resultText = ([a, b]: Pair, score: string | null) => `${a} ${score} ${b}`;

/** What the desks entered, corrections included, by stage and pair: "Ana 4–2 Ben". */
const entered: Record<string, Record<string, string>> = {};
const enteredIn = (stage: string) => Object.values(entered[stage] ?? {}).sort();

/** The matches that the open tab shows, in a list or in a bracket; those still to be played have no score. */
async function matchesOn(desk: Page): Promise<Shown[]> {
  const anyName = new RegExp(`\\b(${NAMES.join('|')})\\b`, 'g');
  return (await desk.getByRole('button').allInnerTexts()).flatMap((text) => {
    const [a, b, ...more] = text.match(anyName) ?? [];
    if (!a || !b || more.length > 0) return [];
    // A list says "4–2" at the end, a bracket each number after its name.
    const behind = text.split(anyName).filter((_, index) => index === 2 || index === 4);
    const points = behind.map((part) => /(\d+)\s*\D?\s*$/.exec(part)?.[1]);
    const score = /\d+–\d+/.exec(text)?.[0] ?? points.join('–');
    return [{ pair: [a, b], score: /\d\s*$/.test(text) ? score : null }];
  });
}
const openPairs = async (desk: Page) => (await matchesOn(desk)).filter(({ score }) => !score).map(({ pair }) => pair);

async function sees(desk: Page, results: string[]) {
  const shown = async () => (await matchesOn(desk)).map(({ pair, score }) => resultText(pair, score)).sort();
  await expect.poll(shown, { timeout: 40_000 }).toEqual(results);
}

const openMatch = (desk: Page, [a, b]: Pair) => press(desk, new RegExp(`\\b${a}\\b.*\\b${b}\\b`));
const tap = (desk: Page, side: number, finish: Finish) =>
  desk
    .getByRole('button', { name: new RegExp(`^${finish}`) })
    .nth(side)
    .click();

/** The seed decides how a pair plays, whoever scores it and when. */
async function score(desk: Page, stage: string, pair: Pair) {
  const random = seededRandom(`${SEED} ${stage} ${pair.join()}`);
  const winner = random() < 0.5 ? 0 : 1;
  const won = WINS[Math.floor(random() * WINS.length)]!;
  const lost = LOSSES[Math.floor(random() * LOSSES.length)]!;
  await openMatch(desk, pair);
  for (const finish of lost) await tap(desk, 1 - winner, finish);
  for (const finish of won) await tap(desk, winner, finish);
  await press(desk, `Confirm winner · ${pair[winner]}`);
  enter(stage, pair, (winner === 0 ? [won, lost] : [lost, won]).map(pointsOf).join('–'));
}

function enter(stage: string, pair: Pair, points: string) {
  (entered[stage] ??= {})[pair.join()] = resultText(pair, points);
}

/** Both desks at once, each its half of what is to be played. */
async function play({ first, second }: Desks, stage: string) {
  const pairs = await openPairs(first);
  const half = (nr: number) => pairs.filter((_, index) => index % 2 === nr);
  await Promise.all(
    [first, second].map(async (desk, nr) => {
      for (const pair of half(nr)) await score(desk, stage, pair);
    }),
  );
}

type Desks = { first: Page; second: Page };

/** Pairing goes on after its press: then both desks show the new round. */
async function roundStarts({ first, second }: Desks, pairs: number) {
  const shown = (desk: Page) => async () => (await openPairs(desk)).length;
  await expect.poll(shown(first)).toBe(pairs);
  await sync(first);
  await sync(second);
  await expect.poll(shown(second)).toBe(pairs);
}

/** What goes wrong while a round is played. */
const TROUBLES: ((desks: Desks, stage: string) => Promise<void>)[] = [
  async function oneLaptopIsOffline(desks, stage) {
    const wifi = desks.second.context();
    await wifi.setOffline(true);
    await play(desks, stage);
    expect(await openPairs(desks.first)).toHaveLength(players / 4);
    await wifi.setOffline(false);
  },

  async function theBackendDies(desks, stage) {
    await korvanta.stop('SIGKILL');
    await play(desks, stage);
    await korvanta.start();
  },

  /** Offline, so that nobody but its own disk knows of the match. */
  async function aBrowserDiesInTheMiddleOfAMatch(desks, stage) {
    const { second } = desks;
    const [pair] = await openPairs(second);
    const taps = async () => (await storedOps(second)).match(/SCORE_DELTA/g)?.length;
    await second.context().setOffline(true);
    const before = (await taps()) ?? 0;
    await openMatch(second, pair!);
    await tap(second, 0, 'Xtreme');
    await expect.poll(taps).toBe(before + 1);
    await killBrowser(second.context());

    desks.second = await openLaptop(1);
    await openTab(desks.second, 'Swiss');
    await openMatch(desks.second, pair!);
    await tap(desks.second, 0, 'Spin');
    await press(desks.second, `Confirm winner · ${pair![0]}`);
    enter(stage, pair!, '4–0');
    await sync(desks.second);
    await sync(desks.first);
    await play(desks, stage);
  },
];

/** The newest round is taken back, one result before it turned round, and the round paired again. */
async function correctRoundBefore(desk: Page, round: number) {
  const dialog = desk.getByRole('dialog');
  await press(desk, `Back to round ${round - 1}`);
  await dialog.getByRole('button', { name: `Go back to Round ${round - 1}` }).click();
  await dialog.waitFor({ state: 'hidden' });

  const stage = `Round ${round - 1}`;
  const firstPlayed = async () => (await matchesOn(desk)).find(({ score }) => score);
  await expect.poll(firstPlayed).toBeTruthy();
  const { pair, score } = (await firstPlayed())!;
  const [a, b] = score!.split('–').map(Number);
  const loser = a! > b! ? 1 : 0;
  const turned = loser === 1 ? '0–4' : '4–0';
  await openMatch(desk, pair);
  const takeBack = desk.getByRole('button', { name: /^Take back/ });
  for (const side of [0, 1]) while (await takeBack.nth(side).isEnabled()) await takeBack.nth(side).click();
  for (const finish of ['Xtreme', 'Spin'] as const) await tap(desk, loser, finish);
  await press(desk, `Save correction · ${turned}`);
  await expect.poll(() => matchesOn(desk)).toContainEqual({ pair, score: turned });
  enter(stage, pair, turned);

  await press(desk, `Pair Round ${round}`);
  await dialog.getByRole('button', { name: `Pair Round ${round}` }).click();
  await dialog.waitFor({ state: 'hidden' });
}

/** Every result, and every place with its record and points: "1 Ana 3–0 · 3 pts". */
type Outcome = { places: string[]; results: string[] };

const placeText = (place: number, name: string, wins: number, losses: number, points: number) =>
  `${place} ${name} ${wins}–${losses} · ${points} pts`;

async function readScreens(desk: Page): Promise<Outcome> {
  await openTab(desk, 'Swiss');
  for (let round = 1; round < rounds; round++) await press(desk, new RegExp(`^Round ${round}\\b.*Show`));
  const shown = await matchesOn(desk);
  await openTab(desk, 'Knockout');
  shown.push(...(await matchesOn(desk)));
  await openTab(desk, 'Standings');
  const places = await desk.getByRole('listitem').filter({ hasText: ' pts' }).allInnerTexts();
  return {
    places: places.map((text) => text.replace(/\s+/g, ' ')),
    results: shown.map(({ pair, score }) => resultText(pair, score)).sort(),
  };
}

/** The backend's log, folded without any desk. */
async function readLog(): Promise<Outcome> {
  const [{ id }] = (await listCloudTournaments(null)) as [CloudEventRef];
  const { base, ops } = (await fetchCloudTournament(id))!;
  const { tournament: event } = replayOpLog(base, ops);
  const nameOf = (id: string | null) => findEntry(event, id!)!.displayName;
  const standings = new Map(rankStandings(event).map(({ playerId, standing }) => [playerId, standing]));
  return {
    places: finalPlaces(event).map(({ place, playerId }) => {
      const { wins, losses, score } = standings.get(playerId)!;
      return placeText(place, nameOf(playerId), wins, losses, score);
    }),
    results: event.rounds
      .flatMap((round) => round.matches)
      .map((match) => {
        const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
        return resultText([nameOf(match.playerAId), nameOf(match.playerBId)], `${aGamePoints}–${bGamePoints}`);
      })
      .sort(),
  };
}

/** What the hall's screen and the players read. It tells each match twice: in the run of either player. */
async function readLiveDocument(): Promise<Outcome> {
  const [{ id }] = (await listCloudTournaments(null)) as [CloudEventRef];
  const { data } = await signedIn.client!.from('tournaments').select('snapshot').eq('id', id).single();
  const { recap = [], standings } = data!.snapshot as LiveSnapshot;
  return {
    places: recap.map(({ place, name }) => {
      const { wins, losses, points } = standings.find((row) => row.name === name)!;
      return placeText(place, name, wins, losses, points);
    }),
    results: recap.flatMap(({ name, run }) => run.map(({ vs, sf, sa }) => `${name} ${sf}–${sa} ${vs}`)).sort(),
  };
}

const fromTheOtherSide = (result: string) => result.replace(/^(\w+) (\d+)–(\d+) (\w+)$/, '$4 $3–$2 $1');

test(`${players} players, ${rounds} rounds, top ${topCut}: a hostile day ends alike everywhere`, async () => {
  const desks = { first: await openLaptop(0), second: await openLaptop(1) };
  const { first } = desks;
  for (const desk of [first, desks.second]) await signIn(desk, korvanta.administrator);

  await first.getByLabel('Tournament name').fill('Saturday Cup');
  await first.getByLabel('Swiss rounds').selectOption(`${rounds} rounds`);
  await first.getByLabel('Top cut').selectOption(`Top ${topCut}`);
  await press(first, 'Create tournament');
  await press(first, /Bulk add/);
  await first.keyboard.type(NAMES.join('\n'));
  await press(first, 'Preview matches');
  await press(first, `Add ${players} players`);
  await sync(first);
  await desks.second.reload();
  await press(desks.second, 'Open →');
  await desks.second.getByRole('tab', { name: `Players ${players}` }).waitFor();

  await press(first, /Review & start/);
  await press(first, /^Start Swiss/);
  await press(first, 'Start Swiss match');
  await openTab(desks.second, 'Swiss');

  const arrive = async (stage: string) => {
    for (const desk of [desks.second, first, desks.second]) await sync(desk);
    for (const desk of [first, desks.second]) await sees(desk, enteredIn(stage));
  };
  for (let round = 1; round <= rounds; round++) {
    const stage = `Round ${round}`;
    if (round > 1) await press(first, `Pair Round ${round}`);
    if (round === rounds) await correctRoundBefore(first, round);
    await roundStarts(desks, players / 2);
    await (TROUBLES[round - 1] ?? play)(desks, stage);
    await arrive(stage);
  }

  await press(first, 'Proceed to knockout →');
  await press(first, `Start Top ${topCut}`);
  // The second half of a double press lands on "Back to cut reveal".
  await first.getByRole('button', { name: 'Start knockout rounds →' }).first().dblclick();
  await first.getByText('The audience is watching the bracket.').waitFor();
  await openTab(desks.second, 'Knockout');
  for (let size = topCut; size > 1; size /= 2) {
    if (size < topCut) await press(first, 'Advance');
    // With the final comes the match for the third place.
    await roundStarts(desks, Math.max(2, size / 2));
    await play(desks, 'Knockout');
    await arrive('Knockout');
  }
  await press(first, /^Crown/);
  await first.getByText('championship pts awarded').waitFor();
  await sync(first);
  await sync(desks.second);

  const results = Object.keys(entered).flatMap(enteredIn).sort();
  signedIn.client = await openBackend(korvanta.address, korvanta.administrator);
  const log = await readLog();
  expect(log.places).toHaveLength(players);
  expect(log.results).toEqual(results);
  for (const desk of [first, desks.second]) expect(await readScreens(desk)).toEqual(log);
  await expect.poll(readLiveDocument).toEqual({
    places: log.places,
    results: [...results, ...results.map(fromTheOtherSide)].sort(),
  });
  expect(crashes).toEqual([]);
});
