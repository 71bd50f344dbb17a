/*
 * Checks the decisions of the pre-registration panel without drawing anything or reaching a
 * server. A helper hands the step function one action, feeds the yes of each question back in as
 * the next action, and gathers the final state, the questions and the last command. Commands are
 * only recorded here, so a server's answer has to be put in by hand as a `replied` or `refused`
 * action.
 */
import { expect, test } from 'vitest';
import type { EventTeamStatus } from '../../backend/teams/eventTeamStatus';
import {
  IDLE_PANEL,
  isStillOpen,
  needsDeck,
  teamPreregStep,
  type Flow,
  type PanelEvent,
  type TeamPreregAction,
  type TeamPreregCommand,
} from './teamPreregSteps';

const blues = { id: 'blues', slug: 'blues', name: 'Blues', logoUrl: null, status: 'unofficial', teamSize: 3 } as const;
const inviteOf = (checkedIn = false): EventTeamStatus['invites'][number] => ({
  team: blues,
  by: 'ana',
  role: 'player',
  checkedIn,
});
const eventWhere = (fields: Partial<PanelEvent> = {}): PanelEvent => ({
  id: 'cup',
  title: 'Cup',
  accepting: true,
  current: null,
  invites: [inviteOf()],
  ...fields,
});
const deck = { id: 'main', name: 'Main' };

/** A player who says yes `yeses` times, then no. */
function play(event: PanelEvent, first: TeamPreregAction, yeses = 9, start = IDLE_PANEL) {
  const asked: string[] = [];
  let sent: TeamPreregCommand | undefined;
  let state = start;
  for (let action: TeamPreregAction | undefined = first; action;) {
    const next = teamPreregStep(event)(state, action);
    state = next.state;
    // A later step that sends nothing must not wipe out a command from an earlier one.
    sent = next.send ?? sent;
    if (next.ask) asked.push(next.ask.text);
    // A step without a question ends the loop. With `yeses` 0 the first question makes
    // `asked.length` 1, and 1 <= 0 fails, so it stays unanswered and `state` is what the step
    // returned along with it. The default of 9 also stops a chain of questions that would never
    // end.
    action = asked.length <= yeses ? next.ask?.yes : undefined;
  }
  return { state, asked, sent };
}

test.each([
  { event: {}, checkedIn: false, asked: 0, sent: false, because: 'a deck is needed first' },
  { event: { accepting: false }, checkedIn: false, asked: 0, sent: true, because: 'decks are the desk’s by now' },
  { event: {}, checkedIn: true, asked: 0, sent: true, because: 'its lineup is fixed' },
  { event: { current: 'Reds' }, checkedIn: false, asked: 1, sent: false, because: 'the second yes is in the box' },
  { event: { current: 'Reds' }, checkedIn: true, asked: 1, sent: false, because: 'the second yes is in the box' },
])('accepting with $event, checked in $checkedIn: $because', ({ event, checkedIn, asked, sent }) => {
  const result = play(eventWhere(event), { do: 'accept', invite: inviteOf(checkedIn) });
  expect(result.asked).toHaveLength(asked);
  expect(result.sent !== undefined).toBe(sent);
  // In the last row nothing was sent either, but the invitation is checked in, so the opened box
  // has `late` set and wants no deck. Where a command was sent, the flow is still idle, which
  // needs none.
  expect(needsDeck(result.state.flow, eventWhere(event))).toBe(!sent && !checkedIn);
});

test('a player who moves is asked no third time, even when the server asks about the team itself', () => {
  const command = { call: 'accept', team: blues, deck, leaveEvent: true } as const;
  const again = play(eventWhere(), { do: 'refused', command, error: new Error('on_team: Reds') });
  // `leaveEvent` rules out the conflict at the event, so `on_team` leads to the question about the
  // team itself. Its yes repeats the same command, deck included, with `override` added.
  expect(again.sent).toEqual({ ...command, override: true });
  const refusedTwice = play(eventWhere(), { do: 'refused', command: again.sent!, error: new Error('on_team: Reds') });
  expect(refusedTwice).toMatchObject({ asked: [], state: { error: "You're on Reds" } });
});

// The event's only invitation comes from `blues`, so a box for `reds` has nothing left to accept.
// A deck can be changed only after the team is registered, while registering makes sense only
// before that.
test.each([
  { flow: { name: 'accept', team: blues, move: null, late: false, title: 'Cup' }, mine: {}, isOpen: true },
  {
    flow: { name: 'accept', team: { ...blues, id: 'reds' }, move: null, late: false, title: 'Cup' },
    mine: {},
    isOpen: false,
  },
  { flow: { name: 'deck' }, mine: { team: blues, registered: false }, isOpen: false },
  { flow: { name: 'register' }, mine: { team: blues, registered: false }, isOpen: true },
  { flow: { name: 'register' }, mine: { team: blues, registered: true }, isOpen: false },
  { flow: { name: 'register' }, mine: { team: null }, isOpen: false },
] satisfies { flow: Flow; mine: Partial<EventTeamStatus>; isOpen: boolean }[])(
  'with $mine the box of $flow.name is still open: $isOpen',
  ({ flow, mine, isOpen }) => {
    expect(isStillOpen(flow, eventWhere(), mine as EventTeamStatus)).toBe(isOpen);
  },
);

test('a conflict that only the server knew opens the move, and a no leaves everything as it was', () => {
  const command = { call: 'accept', team: blues, deck } as const;
  const error = new Error('on_team_event: {"team":"Reds","event":"cup","title":"Cup","deck":true}');
  // The event has `current: null`, so `Reds` can only come from the JSON in the error. `late` is
  // read from the event's own invitation of `blues`, which is not checked in.
  expect(play(eventWhere(), { do: 'refused', command, error }).state.flow).toMatchObject({ move: 'Reds', late: false });
  expect(play(eventWhere(), { do: 'refused', command, error }, 0)).toMatchObject({ state: IDLE_PANEL });
});

test.each([
  { flow: 'deck', isBusy: true, error: '', after: 'idle', because: 'it waits for the answer' },
  { flow: 'deck', isBusy: false, error: 'offline', after: 'idle', because: 'it was done after all' },
  { flow: 'make', isBusy: false, error: '', after: 'make', because: 'a team is being named by now' },
] as const)('after "Deck updated" the box of $flow is $after: $because', ({ flow, after, ...fields }) => {
  const reply = { do: 'replied', command: { call: 'deck', deck }, reply: { status: 'done' } } as const;
  const start = { ...IDLE_PANEL, ...fields, flow: { name: flow } };
  // Being busy or still showing an error is enough for the reply to close the box. With neither,
  // only the message changes and the newer box stays.
  expect(play(eventWhere(), reply, 0, start).state.flow.name).toBe(after);
  // What was said of an invitation never closes anything.
  expect(play(eventWhere(), { do: 'say', ok: true, text: 'Invited @dino' }, 0, start).state.flow.name).toBe(flow);
});

test.each([
  [{ status: 'joined', deck: 'set', leftTeam: 'Reds' }, 'You joined Blues and left Reds with “Main” ✓'],
  [{ status: 'joined', deck: 'not_in_lineup', leftTeam: null }, "You joined Blues — you're not in Cup's lineup"],
  [{ status: 'team_full', deck: '', leftTeam: null }, 'That team is full now.'],
])('%j reads "%s"', (reply, text) => {
  const command = { call: 'accept', team: blues, deck } as const;
  const { message, error } = play(eventWhere(), { do: 'replied', command, reply }).state;
  // A joined reply fills `message` and `team_full` fills `error`, while the other one stays empty,
  // so one check on both together serves all the rows.
  expect(message + error).toContain(text);
});
