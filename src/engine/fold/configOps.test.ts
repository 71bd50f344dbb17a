/*
 * Plays ops through a test desk and checks what becomes of configuration updates, crowns,
 * broadcasts and points. Each row of the table takes a prepared desk, sends it one update and
 * compares the configuration and the audit that result. The two later tests run their steps in
 * sequence on one desk, so later steps rely on what the earlier ones left behind. Refusals are
 * checked by their wording, so rewording a message in a handler breaks these tests.
 */
import { describe, expect, test } from 'vitest';
import { newDesk, type TestDesk } from '../../../tests/kit/newDesk';
import type { EventConfig } from '../model/event';
import type { PayloadDraft } from '../ops/formats';
import { TEAM_FORMAT_3V3 } from '../team/teamFormatPreset';

type Update = Omit<PayloadDraft<'UPDATE_CONFIG'>, 'config'>;
const four = ['ana', 'ben', 'cem', 'dia'];
const roundRobin = () => newDesk().append('SET_PHASES', { patch: { first: 'rr' } });
const swissPaired = () =>
  newDesk()
    .register(...four)
    .pairRound();
/**
 * Becomes straight through an update rather than through its starting configuration, so the
 * handler under test sets bracketOnly itself.
 */
const straight = (config: Partial<EventConfig> = {}) => change(newDesk(config), { bracketOnly: true });

/**
 * Sends the desk's whole configuration with the changes laid over it, so a setting that a case
 * doesn't name arrives with its present value and can't count as changed. The markers in `more` go
 * beside the configuration, not into it.
 */
function change(desk: TestDesk, config: Partial<EventConfig>, more: Update = {}): TestDesk {
  return desk.appendRaw('UPDATE_CONFIG', { config: { ...desk.event.config, ...config }, ...more });
}

describe('a configuration changes as far as the format of the event allows', () => {
  // `kept` lists what should differ afterwards and falls back to `config`, which means that the
  // whole change applies. Without `told` the audit must stay empty: the update held for round
  // 'later' changes nothing and reports nothing.
  test.each<{
    desk: TestDesk;
    config: Partial<EventConfig>;
    more?: Update;
    kept?: Partial<EventConfig>;
    told?: string;
  }>([
    { desk: newDesk(), config: { topCut: 8 } },
    {
      desk: roundRobin(),
      config: { topCut: 8, elimination: 'double', placements: 5 },
      kept: { topCut: 4, elimination: 'single', placements: 5 },
      told: "round robin's topCut, elimination kept — config not built for this event's format (an older console?)",
    },
    { desk: roundRobin(), config: { topCut: 8 }, more: { ph: 'rr' } },
    {
      desk: swissPaired(),
      config: { bracketOnly: true, topCut: 8 },
      kept: { topCut: 4, bracketOnly: undefined },
      told: 'format change ignored — rounds are paired',
    },
    {
      desk: swissPaired(),
      config: { topCut: 8 },
      more: { r1: 'gone' },
      kept: { topCut: 4 },
      told: expect.stringContaining('config ignored — built on round 1 gone, which did not stand') as string,
    },
    {
      desk: swissPaired(),
      config: { topCut: 8 },
      more: { ph: 'rr' },
      kept: { topCut: 4 },
      told: 'config ignored — built for a format this event does not play (its rounds are paired)',
    },
    {
      desk: roundRobin(),
      config: { placements: 5 },
      more: { ph: null },
      kept: { placements: 3 },
      told: 'config ignored — built for the event without its first phase (the switch back lost to round 1)',
    },
    {
      desk: newDesk(),
      config: { topCut: 8 },
      more: { team: true },
      kept: { topCut: 4 },
      told: 'team config ignored — this is not a team event',
    },
    {
      desk: straight()
        .register(...four)
        .startKnockout({ after: null }),
      config: { bracketOnly: undefined, topCut: 8, placements: 5 },
      kept: { bracketOnly: true, topCut: 4, placements: 5 },
    },
    { desk: straight(), config: { bracketOnly: false }, kept: { bracketOnly: undefined } },
    { desk: newDesk(), config: { topCut: 8 }, more: { round: 'later' }, kept: { topCut: 4 } },
  ])('$config $more: $told', ({ desk, config, more, kept = config, told }) => {
    const before = desk.event.config;
    change(desk, config, more);
    // toEqual treats a key set to undefined like a missing one, so `bracketOnly: undefined` in
    // `kept` stands for a configuration without that key.
    expect(desk.event.config).toEqual({ ...before, ...kept });
    expect(desk.result.audit.map(({ detail }) => detail)).toEqual(told === undefined ? [] : [told]);
  });
});

test('a champion is crowned, a stage announced and points awarded on the view that stands', () => {
  const desk = swissPaired().append('CROWN_CHAMPION', { playerId: 'ana', r1: 'gone' });
  desk
    .append('SET_BROADCAST', { stage: 'cut', ph: 'rr' })
    .append('AWARD_POINTS', { playerId: 'ana', points: 4, r1: 'gone' });
  // Just one round is paired here, so the latest one is also the round 1 that the refusals name.
  const r1 = desk.latestRound.id;
  expect(desk.told).toEqual([
    `structural_conflict: crown refused — built on round 1 gone, which did not stand (this event's round 1: ${r1})`,
    "structural_conflict: broadcast 'cut' refused — not built for this event's format (its format was changed)",
    `ignored: points ignored — built on round 1 gone, which did not stand (this event's round 1: ${r1})`,
  ]);
  desk.append('CROWN_CHAMPION', { playerId: 'ana', r1 }).append('SET_BROADCAST', { stage: 'cut' });
  for (const points of [4, -1]) desk.append('AWARD_POINTS', { playerId: 'ana', points });
  // Arrays have to match in length here too, so two ledger entries also prove that the refused
  // award left none.
  expect(desk.result).toMatchObject({
    championId: 'ana',
    broadcast: 'cut',
    ledger: [{ points: 4, reason: 'champion' }, { points: -1 }],
  });
});

test('a best-of-5 final has to be won before its winner is crowned', () => {
  const desk = newDesk().append('SET_FORMAT', { patch: TEAM_FORMAT_3V3 }).append('SET_FINAL_BO', { finalBo: 5 });
  desk
    .register('ana', 'ben')
    .pairRound()
    .finishRound()
    .startKnockout()
    .final(1, '2-1')
    .final(1, '2-1', { final: false });
  // The first crown comes while the score is an interim 2–1, so the final doesn't count as
  // decided. After 3–1 the same crown passes.
  desk.append('CROWN_CHAMPION', { playerId: 'ana' }).final(1, '3-1').append('CROWN_CHAMPION', { playerId: 'ana' });
  expect(desk.told).toEqual([
    expect.stringMatching(/: final result 2–1 refused — the final is best of 5 \(3–0, 3–1 or 3–2\)$/),
    'structural_conflict: crown refused — the best-of-5 final is not decided',
  ]);
  expect(desk.result.championId).toBe(desk.match(1).winnerId);
  desk.append('SET_FINAL_BO', { finalBo: 3 });
  expect(desk.told.at(-1)).toBe('ignored: final series frozen: the event is crowned');
});
