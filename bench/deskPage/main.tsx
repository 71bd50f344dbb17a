import { createRoot } from 'react-dom/client';
import { RoundsTab } from '../../src/desk/solo/rounds/RoundsTab';
import { deskOfPage, useTournament } from '../../src/desk/store/useTournament';
import { StandingsTable } from '../../src/desk/views/StandingsTable';
import '../../src/kit/page.css';
import { tappedLog } from '../tappedLog';

const OPS = 5_000;

/** The rounds tab, or the full standings, of an event that a guest opened from this device. */
function Page() {
  const session = useTournament(null);
  if (!session.tournament) return null;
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
  // Judges tap wrong and take it back: that makes a log as long as a real one.
  const tap = log.find((op) => op.type === 'SCORE_DELTA')!;
  while (log.length < OPS) {
    const lamport = log.length + 1;
    const tapId = `spare ${lamport}`;
    const payload = { ...tap.payload, tapId, ...(lamport % 2 && { undoOf: `spare ${lamport - 1}` }) };
    log.push({ ...tap, opId: tapId, lamport, payload });
  }
  const { device, store } = deskOfPage();
  await device.saveNow(header.id, { base: header, ops: log });
  await store.getState().openLocal(header.id);
}

await openEvent(location.hash === '#pair' ? 6 : 7);
createRoot(document.getElementById('root')!).render(<Page />);
