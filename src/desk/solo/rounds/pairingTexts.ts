/*
 * Maps each reason why a round was not paired to what the desk reads. `tell` is a plain message,
 * `ask` a question whose OK pairs without the sync, and an entry with neither stays silent. The
 * Record type makes a new reason fail to compile until it has an entry here.
 */
import type { PairRoundResult } from '../../store/actions/solo/soloPairing';

/**
 * Browser alert and confirm boxes show plain text, so blank lines have to separate the paragraphs.
 */
const paragraphs = (...lines: string[]) => lines.join('\n\n');

/** When a round was not paired: what the desk is told, or asked where it may pair all the same. */
export const PAIRING_TEXTS: Record<
  NonNullable<PairRoundResult>,
  { tell?: string; ask?: (roundNumber: number) => string }
> = {
  // An earlier press on this laptop is still at work.
  busy: {},
  'stale-bundle': { tell: 'This laptop is out of date — reload it first.' },
  superseded: {
    tell: 'The roster or the rounds changed while syncing — another laptop may have paired already, or reopened a result. Check the rounds here, then press again if a round is still needed.',
  },
  'sync-failed': {
    // Round 1 depends on the roster and later rounds on results, so the risks named differ. The
    // constants below are read only when this is called, after the module has loaded.
    ask: (roundNumber) =>
      paragraphs(
        "Couldn't sync with the other desks just now (no connection, or it took too long).",
        ...(roundNumber === 1 ? ROUND_ONE_ALONE : laterRoundAlone(roundNumber)),
      ),
  },
};

const ROUND_ONE_ALONE = [
  'A player added, removed or re-added at another desk but not yet synced here would be paired wrong in round 1 — a removed player still gets a match, an added one sits out. If a desk that is online has already paired round 1, that round stands. Once the desks sync, this one is dropped with every round paired and scored from it on this laptop — so let it sync before you pair round 2.',
  'Press Start again once the connection is back (Cancel), or start anyway from this laptop’s roster now (OK).',
];

const laterRoundAlone = (n: number) => [
  `A result that another desk entered or fixed, or a player who dropped there, is missing from Round ${n} if it has not arrived here. If another desk pairs Round ${n} too, only one of the two pairings stands, and what is scored in the other one does not count.`,
  `Press Pair Round ${n} again once the connection is back (Cancel), or pair it from this laptop’s results now (OK).`,
];
