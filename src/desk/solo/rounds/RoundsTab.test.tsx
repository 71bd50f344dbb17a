/*
 * Drives the rounds tab through its buttons and checks both the words on screen and the session
 * behind it. `openTab` sets up a desk with four players, so each round has two matches. Where a
 * test calls the session directly, it stands for something that happens beside the user's presses,
 * often on another laptop. Browser questions go to one shared `confirm` mock that says yes unless
 * a test decides otherwise.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import { DEFAULT_SCORING } from '../../../engine/standings/scoring';
import type { MatchJudge } from '../../store/judges/judgeRegistries';
import { RoundsTab } from './RoundsTab';

const NAMES = ['Ana', 'Ben', 'Cem', 'Dia'];
/**
 * The parameter is there for its type, so that tests can read the question from the recorded
 * calls.
 */
const confirm = vi.fn((_question?: string) => true);

function Tab({ desk }: { desk: Desk }) {
  // Subscribes to the store with the session as snapshot, so changes made directly on the desk
  // reach the tab as they would in the app.
  const session = useSyncExternalStore(desk.store.subscribe, () => desk.session);
  return <RoundsTab session={session} preStartReviewed onProceedKnockout={() => {}} />;
}

/** A laptop with an event of four players, before round 1. Unless there is a cloud, it is a guest's. */
async function openTab(cloud?: ReturnType<typeof createMemoryCloud>['cloud']) {
  const hall = createHall({ cloud });
  // The role follows the cloud: organizer with one, none without.
  const desk = hall.createDesk('desk', undefined, cloud ? 'organizer' : null);
  await desk.start();
  desk.session.create('Friday Cup', {
    swissRounds: 3,
    topCut: 0,
    elimination: 'single',
    scoring: DEFAULT_SCORING,
    tiebreakerChain: ['buchholz', 'game_diff'],
    championshipPoints: 4,
  });
  for (const name of NAMES) desk.session.registerPlayer(name);
  render(<Tab desk={desk} />);
  // Reads the newest round at the time of the call. After the next pairing it returns other
  // matches, so tests that need an old match keep its id beforehand.
  const matches = () => desk.session.tournament!.rounds.at(-1)!.matches;
  return {
    hall,
    desk,
    matches,
    nameOf: (id: string | null) => desk.session.tournament!.players.find((player) => player.id === id)!.displayName,
    // Enters 4–0 for player A straight into the session, past the scoring panel and its questions.
    win: (index: number) => act(() => void desk.session.enterResult(matches()[index]!.id, 4, 0)),
  };
}

/**
 * Takes the first button that fits and throws if there is none. Where the same label occurs twice,
 * as on both sides of the score panel, `where` narrows the search. The async `act` lets promises
 * started by the click settle before the test goes on.
 */
const press = async (name: string | RegExp, where: HTMLElement = document.body) => {
  const button = within(where).getAllByRole('button', { name })[0]!;
  await act(async () => void fireEvent.click(button));
};
/**
 * Replaces the whole judge map by one entry; `judge` overrides the defaults, such as `syncing` or
 * `offline`.
 */
const judgeOf = (desk: Desk, matchId: string, judge: Partial<MatchJudge>) =>
  act(() => desk.session.judges.setMatchJudges(new Map([[matchId, { name: 'Kai', syncing: false, ...judge }]])));

beforeEach(() => {
  // `mockReset` also drops one-time answers and recorded calls, so no test inherits a refusal or a
  // count from the one before.
  vi.stubGlobal('confirm', confirm.mockReset().mockReturnValue(true));
  localStorage.setItem('osterwyn:device', 'desk-device');
});
afterEach(() => {
  vi.unstubAllGlobals();
});

test('a pair is found by its number, scored tap by tap, confirmed and corrected', async () => {
  const { desk, matches, nameOf } = await openTab();
  await press('Start Swiss match');
  const [match] = matches();
  const name = nameOf(match!.playerAId);
  // A phone's keyboard puts a space after the word that it completes.
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: `${name.toUpperCase()} ` } });
  // Each player has one match in round 1, so his name leaves a single row despite the capitals and
  // the trailing space.
  expect(screen.getAllByRole('button', { name: /^R1·M/ })).toHaveLength(1);

  await press(/^R1·M1/);
  // The taps add up as 3 + 1 = 4, the undo brings back 3, and the opponent's penalty makes 4
  // again. That is why the result holds one xtreme and one penalty finish but no spin.
  await press('Xtreme +3');
  await press('Spin +1');
  await press(`Undo ${name}'s Spin +1 (this laptop)`);
  await press('⚠ Opp. penalty → +1');
  expect(confirm.mock.lastCall![0]).toContain(`+1 POINT TO ${name}.`);
  await press(`Confirm winner · ${name}`);
  expect(matches()[0]).toMatchObject({ status: 'final', pointsA: 4, finishesA: { xtreme: 1, penalty: 1 } });
  expect(screen.getByText('1 of 2 matches left this round')).toBeTruthy();

  // Typed over without finishes: the first press only warns.
  await press(/^R1·M1/);
  await press(/^Take back/);
  await press(/^Take back/);
  // Both sides have buttons with the same names, and `press` would take player A's, so player B's
  // side is picked out.
  const otherSide = document.querySelectorAll<HTMLElement>('.bx-score__side')[1]!;
  await press('Xtreme +3', otherSide);
  await press('Spin +1', otherSide);
  // Two presses on "Take back" bring A from 4 to 2, and 3 + 1 gives B 4. The first save changes
  // nothing yet, which is why B still has 0 on the next line.
  await press('Save correction · 2–4');
  expect(matches()[0]!.pointsB).toBe(0);
  await press("⚠ Confirm anyway — 2 pts won't reach stats");
  expect(matches()[0]).toMatchObject({ pointsA: 2, pointsB: 4, winnerId: match!.playerBId });
  // The standings have to follow the corrected winner, not the one confirmed first.
  expect(desk.session.ranked[0]!.playerId).toBe(match!.playerBId);
});

test('whoever taps a match that a phone scores is warned once, and asked before the phone loses its taps', async () => {
  const { desk, matches, nameOf } = await openTab();
  await press('Start Swiss match');
  const { id, playerAId } = matches()[0]!;
  judgeOf(desk, id, { syncing: true });
  await press(/^R1·M1/);
  expect(screen.getByText(/some of their taps are still on the way/)).toBeTruthy();

  // Only the next question is refused. The first tap is lost and the match stays 'upcoming'; the
  // second tap asks again and is accepted.
  confirm.mockReturnValueOnce(false);
  await press('Xtreme +3');
  expect(matches()[0]!.status).toBe('upcoming');
  await press('Xtreme +3');
  await press('Spin +1');
  // Three taps but two questions: once accepted, the warning isn't repeated for the Spin.
  expect(confirm).toHaveBeenCalledTimes(2);

  // The board stands at 3 + 1 = 4, so the winner can be confirmed, but the refusal leaves the
  // match 'live'.
  confirm.mockReturnValueOnce(false);
  await press(`Confirm winner · ${nameOf(playerAId)}`);
  expect(confirm.mock.lastCall![0]).toContain('DISCARDED');
  expect(matches()[0]!.status).toBe('live');
});

test('two laptops at one match: the panel says so, and asks before their taps add up', async () => {
  const { desk, matches } = await openTab();
  await press('Start Swiss match');
  const { id } = matches()[0]!;
  // A tap under a different judge id plays the other laptop, which has given side A 3 points.
  act(() => desk.session.scoreDeltas([{ matchId: id, tapId: 'd:other:1', side: 'a', pts: 3, judgeId: 'desk:other' }]));
  await press(/^R1·M1/);
  expect(screen.getByText('Another laptop')).toBeTruthy();
  confirm.mockReturnValueOnce(false);
  await press('Spin +1');
  expect(confirm.mock.lastCall![0]).toContain('counts TWICE');
  // The refused Spin isn't added; otherwise A would have 4.
  expect(matches()[0]).toMatchObject({ pointsA: 3 });
});

test('a correction goes on when a judge confirms the match meanwhile', async () => {
  const { desk, matches } = await openTab();
  await press('Start Swiss match');
  const { id } = matches()[0]!;
  await press(/^R1·M1/);
  await press('✎ Correct score');
  // This tap goes into the correction only, so the result entered next arrives while the
  // correction holds 2 points.
  await press('Over +2');
  act(() => void desk.session.enterResult(id, 4, 1));
  expect(screen.getByText(/The board moved to 4–1 while you were correcting/)).toBeTruthy();
  expect(screen.getByText('Correcting a confirmed result')).toBeTruthy();
  // The draft keeps its own 2 and isn't overwritten by the 4 that was confirmed meanwhile.
  expect(document.querySelector('.bx-score__points')!.textContent).toBe('2');
});

test('a correction that another laptop’s pairing overtakes stays in view, with the way to save it', async () => {
  const { desk, win } = await openTab();
  await press('Start Swiss match');
  win(0);
  win(1);
  await press(/^M1/);
  // Takes A from 4 to 3, which is the unsaved 3–0 named in the alert below.
  await press(/^Take back/);
  // Pairs past the tab's own button, so no question about the unsaved correction comes first.
  await act(() => desk.session.pairRound());
  expect(screen.getByRole('alert').textContent).toBe('Your correction to 3–0 was not saved.');
  expect(screen.getByText(/^Locked — Round 2 has started. To fix this, press ↩ Back to round 1/)).toBeTruthy();
  // Folding the round puts its open match away too, and the lock hint goes with it.
  await press(/^Round 1 · 2/);
  expect(screen.queryByText(/^Locked/)).toBeNull();
});

test('nothing goes on from a result, and its correction is not put away, without a question', async () => {
  const { desk, win } = await openTab();
  await press('Start Swiss match');
  win(0);
  win(1);
  await press(/^M1/);
  await press(/^Take back/);
  const rounds = () => desk.session.tournament!.rounds.length;

  confirm.mockReturnValue(false);
  // Pairing on, opening another match, pressing the open match again and Close are the four ways
  // out; each has to ask exactly once, with the same words.
  const waysOut = ['Pair Round 2', /^M2/, /^M1/, 'Close'];
  for (const way of waysOut) await press(way);
  expect(confirm.mock.calls).toEqual(
    waysOut.map(() => ["The corrected score isn't saved yet. Go on with the old one?"]),
  );
  // A search without a hit hides the rows but must not take the open correction along.
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'nobody' } });
  expect(screen.getByRole('button', { name: /^Save correction · 3–0/ })).toBeTruthy();
  expect(rounds()).toBe(1);

  // With a yes, the same press drops the correction and pairs.
  confirm.mockReturnValue(true);
  await press('Pair Round 2');
  expect(rounds()).toBe(2);
});

test('a live score that was typed over is not put away without a question', async () => {
  await openTab();
  await press('Start Swiss match');
  await press(/^R1·M1/);
  await press(/Correct score/);
  await press('Spin +1');
  confirm.mockReturnValue(false);
  await press(/^R1·M2/);
  // Saving turns the draft into the live score, so the Close after it has nothing left to ask
  // about. The one question comes from the refused move to M2.
  await press(/^Save live score · 1–0/);
  await press('Close');
  expect(confirm).toHaveBeenCalledOnce();
});

test('while a correction is being saved, presses neither go on from the old score nor ask', async () => {
  // Needs a cloud, because the save has to wait for a sync before it can finish.
  const { hall, desk, matches, win } = await openTab(createMemoryCloud(() => 1).cloud);
  await press('Start Swiss match');
  await act(() => hall.settle());
  win(0);
  win(1);
  await press(/^M1/);
  const otherSide = document.querySelectorAll<HTMLElement>('.bx-score__side')[1]!;
  await press('Spin +1', otherSide);
  // From here the save stays pending until time passes below.
  desk.keepSilent(true);
  await press('Save correction · 4–1');
  await press(/^⚠ Confirm anyway/);
  // Pressed during the save, this tap must not count: B ends with 1, not 2.
  await press('Spin +1', otherSide);
  for (const way of ['Pair Round 2', 'Pair Round 2', /^M2/, 'Close']) await press(way);
  expect(confirm).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Syncing every desk…' })).toBeTruthy();
  await act(() => hall.pass(2000));
  expect(matches()[0]).toMatchObject({ pointsA: 4, pointsB: 1 });
  // The panel closes by itself once the correction is through, without the earlier presses being
  // made up for.
  expect(screen.queryByRole('button', { name: 'Close' })).toBeNull();
});

test('a match of an earlier round that was reopened elsewhere is named, opened with one press and scored again', async () => {
  const { desk, matches, win } = await openTab();
  await press('Start Swiss match');
  // Kept now, because after pairing `matches` returns round 2.
  const { id } = matches()[0]!;
  win(0);
  win(1);
  await press('Pair Round 2');
  const reopened = { reopen: true };
  await act(async () => void desk.session.enterResult(id, 4, 0, false, undefined, undefined, reopened));
  // These two wins finish round 2, so the reopened match of round 1 is all that still blocks Round
  // 3.
  win(0);
  win(1);
  // Looked up anew for each check, so that it reads the button as it is after the latest render.
  const pair = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Pair Round 3' });
  expect(pair().disabled).toBe(true);
  await press(/^Still open: Round 1, #\d/);
  await press(/^Confirm winner/);
  await press(/^⚠ Confirm anyway/);
  expect(screen.queryByText(/^Still open/)).toBeNull();
  expect(pair().disabled).toBe(false);
});

test('a round is taken back once every offline judge was asked, and paired again from the fixed result', async () => {
  const { desk, matches, win, nameOf } = await openTab();
  await press('Start Swiss match');
  win(0);
  win(1);
  // The match of round 1 whose result is changed once round 2 is taken back.
  const [fixed] = matches();
  await press('Pair Round 2');
  // The offline judge sits at a match of round 2, the round about to go, so going back first needs
  // the tick for Kai.
  judgeOf(desk, matches()[0]!.id, { offline: true });

  await press('↩ Back to round 1');
  const goBack = () => screen.getByRole<HTMLButtonElement>('button', { name: '↩ Go back to Round 1' });
  expect(goBack().disabled).toBe(true);
  fireEvent.click(screen.getByLabelText('I checked with Kai — go back anyway'));
  await act(async () => void fireEvent.click(goBack()));
  expect(desk.session.pendingStepBack).toMatchObject({ roundNumber: 2, byMe: true });

  await press('Pair Round 2');
  // No result has been changed yet, so the dialog warns that pairing would repeat the same
  // pairings.
  expect(screen.getByText(/pairing now brings back the same pairings/)).toBeTruthy();
  await press('Cancel');
  act(() => void desk.session.enterResult(fixed!.id, 1, 4));
  await press('Pair Round 2');
  const dialog = screen.getByRole('dialog');
  // The dialog lists the new 1–4, not the 4–0 that round 2 was first paired from.
  expect(dialog.textContent).toMatch(new RegExp(`${nameOf(fixed!.playerAId)} 1–4 #\\d ${nameOf(fixed!.playerBId)}`));
  // The bar behind the dialog has a button with the same label, so the press is limited to the
  // dialog.
  await press('Pair Round 2', dialog);
  expect(desk.session.tournament!.rounds).toHaveLength(2);
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('a question about a round gives way to what other laptops do meanwhile', async () => {
  const { desk, win } = await openTab();
  await press('Start Swiss match');
  win(0);
  win(1);
  await press('Pair Round 2');
  await press('↩ Back to round 1');
  await press('↩ Go back to Round 1');
  await press('Pair Round 2');
  // Plays the other laptop that pairs while the question stands; `force` pairs without the
  // dialog's consent.
  await act(() => desk.session.pairRound({ force: true }));
  const dialogText = () => screen.getByRole('dialog').textContent;
  // The pattern ends in "Close" because no other button may follow the message.
  expect(dialogText()).toMatch(/another laptop may have paired already. Check the rounds here.Close$/);
  await press('Close');

  await press('↩ Back to round 1');
  expect(dialogText()).toContain('Nothing in it has been scored');
  // Scores a match of round 2 under the open dialog, which has to switch from its question to a
  // refusal.
  win(0);
  expect(dialogText()).toMatch(/Round 2 already has scores \(#\d vs #\d\), so it can't be taken back.Close$/);
  win(1);
  // Pairing Round 3 makes round 2 no longer the newest, so the question no longer fits what is
  // there.
  await act(() => desk.session.pairRound());
  expect(dialogText()).toMatch(/^Back to round 1\?Round 2 changed .* Check the rounds and try again.Close$/);
});

test('judging on another laptop: the round is taken back there', async () => {
  const { desk, win } = await openTab();
  await press('Start Swiss match');
  win(0);
  win(1);
  await press('Pair Round 2');
  // Reports that judging is served by another laptop and not by this one.
  desk.session.judges.setHubStatusSource(() => ({
    meServing: false,
    otherServing: true,
    otherServingHubs: 1,
    oldConsoles: 0,
    oldFinalConsoles: 0,
    oldJudges: 0,
    silentHubs: [],
  }));
  await press('↩ Back to round 1');
  expect(screen.getByRole('dialog').textContent).toContain('Judging runs on another laptop.');
  // The reason is given instead of the button, so the round can't be taken back from here.
  expect(screen.queryByText(/Go back to Round 1/)).toBeNull();
});

test('a player removed after round 1 was paired: the round can be shuffled until it is scored', async () => {
  const { desk, matches, win } = await openTab();
  await press('Start Swiss match');
  const { playerAId } = matches()[0]!;
  act(() => desk.session.dropPlayer(playerAId));
  expect(screen.queryByRole('alert')).toBeNull(); // left after round 1, so the match stands
  act(() => desk.session.undropPlayer(playerAId));
  // Four players fill both matches, so the fifth has none and the alert appears.
  act(() => desk.session.registerPlayer('Eva'));
  expect(screen.getByRole('alert').textContent).toContain('Eva is on the roster with no round-1 match');
  expect(screen.getByRole('alert').textContent).toContain('re-pairing loses nothing');
  // The first result touches round 1, so the same mismatch now gets the instructions instead of
  // the re-shuffle.
  win(0);
  expect(screen.getByRole('alert').textContent).toContain('Fix it by hand instead');
});

test('a round robin whose knockout was given up ends with its table, whatever cut was chosen before', async () => {
  const { desk, matches, win } = await openTab();
  await act(async () => {
    // Choosing the knockout first and then giving it up leaves a cut of 8 in the config, although
    // the event was created with 0.
    await desk.session.soloPhases.setRoundRobin(true, { ko: true });
    desk.session.setPhases({ ko: false });
  });
  expect(desk.session.tournament!.config.topCut).toBe(8);
  await press('Start round robin');
  // Four players who each meet the other three need three rounds. Round 1 is paired by the start
  // button, so only rounds 2 and 3 are paired in the loop.
  for (let round = 1; round <= 3; round++) {
    if (round > 1) await press(`Pair Round ${round}`);
    matches().forEach((_match, index) => win(index));
  }
  expect(screen.getByText(/The round-robin standings decide the event/)).toBeTruthy();
  // The leftover cut alone must not bring up the way to a knockout.
  expect(screen.queryByRole('button', { name: /Proceed to knockout/ })).toBeNull();
});
