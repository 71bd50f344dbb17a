import { createRoot } from 'react-dom/client';
import { RoundsTab } from '../../src/desk/solo/rounds/RoundsTab';
import type { TournamentSession } from '../../src/desk/store/deskStore';
import { deskOfPage, useTournament } from '../../src/desk/store/useTournament';
import { SwissTab } from '../../src/desk/teams/phases/SwissTab';
import { TeamsTab } from '../../src/desk/teams/roster/TeamsTab';
import { StandingsTable } from '../../src/desk/views/StandingsTable';
import '../../src/kit/style/page.css';
import { replayOpLog } from '../../src/engine/fold/replayOpLog';
import type { TeamEvent } from '../../src/engine/model/event';
import type { Op } from '../../src/engine/ops/op';
import { tappedLog } from '../tappedLog';
import { median, timed } from '../timing';
import { judgeCodeForEvent } from '../../src/judge/channel/judgeLink';
import { openJudgesPanel } from '../../src/judge/hub/panel/openJudgesPanel';
import { openTeamEvent } from './openTeamEvent';

/** The rounds tab, the full standings, or the teams or the Swiss of an event that a guest opened from this device. */
function Page() {
  const session = useTournament(null);
  if (!session.tournament) return null;
  if (location.hash === '#teams') {
    return <TeamsTab t={session.tournament} store={session} onNext={{ label: 'Groups', go: () => {} }} />;
  }
  if (location.hash === '#team-swiss') {
    return <SwissTab t={session.tournament as TeamEvent} store={session} onGoKnockout={() => {}} />;
  }
  return location.hash === '#standings' ? (
    <StandingsTable tournament={session.tournament} ranked={session.ranked} historyEnabled />
  ) : (
    <RoundsTab session={session} preStartReviewed onProceedKnockout={() => {}} />
  );
}

/** 128 players: six rounds played, or seven paired with the last one still to be scored. */
async function openEvent(roundCount: number) {
  const { header, ops } = tappedLog(128, roundCount);
  header.config = { ...header.config, swissRounds: 7 };
  const lastRound = ops.findLastIndex((op) => op.type === 'PAIR_ROUND');
  const log = roundCount === 7 ? ops.slice(0, lastRound + 1) : ops;
  const { device, store } = deskOfPage();
  await device.saveNow(header.id, { base: header, ops: log });
  await store.getState().openLocal(header.id);
}

/** Opening the event from this device, against what cannot be avoided: reading its text and folding ops never seen. */
async function measureOpening() {
  const { store } = deskOfPage();
  const { id, ...header } = store.getState().tournament!;
  const text = JSON.stringify(tappedLog(128, 7).ops);
  const times = { open: [] as number[], parse: [] as number[], fold: [] as number[] };
  for (let turn = 0; turn < 15; turn++) {
    const ops = timed(times.parse, () => JSON.parse(text) as Op[]);
    timed(times.fold, () => replayOpLog({ id, ...header }, ops));
    store.getState().reset();
    await new Promise((resolve) => void setTimeout(resolve, 50)); // what closing it writes is not opening
    const start = performance.now();
    await store.getState().openLocal(id);
    if (store.getState().tournament?.id === id) times.open.push(performance.now() - start);
  }
  return median(times.open) / (3 * median(times.parse) + median(times.fold));
}
/** One fold and one write of the journal: what a judge's tap cannot do without. */
async function measureFoldAndWrite() {
  const { device, store } = deskOfPage();
  const { id, ...header } = store.getState().tournament!;
  const { ops } = (await device.load(id))!;
  const times = { fold: [] as number[], write: [] as number[] };
  for (let turn = 0; turn < 15; turn++) {
    timed(times.fold, () => replayOpLog({ id, ...header }, [...ops]));
    const start = performance.now();
    await device.saveNow(id, { base: { id, ...header }, ops: [...ops] });
    times.write.push(performance.now() - start);
  }
  return median(times.fold) + median(times.write);
}

/** The event's panel, and what a phone needs to write to it. */
function serveJudges() {
  const session = deskOfPage().store.getState() as TournamentSession;
  const { id, rounds } = session.tournament;
  const { judgeKey } = openJudgesPanel(session);
  const matches = rounds.at(-1)!.matches.filter((match) => !match.isBye);
  return { code: judgeCodeForEvent(id), key: judgeKey, matchIds: matches.map((match) => match.id) };
}

if (location.hash.startsWith('#team')) openTeamEvent();
else await openEvent(location.hash === '#pair' ? 6 : 7);
// Opening is measured without a screen.
if (location.hash !== '#all') createRoot(document.getElementById('root')!).render(<Page />);
Object.assign(window, { measureOpening, measureFoldAndWrite, serveJudges });
