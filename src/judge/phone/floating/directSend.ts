import { BACKEND_ANON_KEY, BACKEND_URL } from '../../../config';
import type { BubbleAnswer, ClaimBeat, PostTarget } from '../../../platform/floatingScorer';
import { isAppLanMode } from '../../channel/lanAddress';
import { liveLanBase } from '../../channel/lanPollChannel';
import { judgePathPlan } from '../../channel/judgePaths';
import { restBroadcastBody, type JudgeWire, type PhoneMessages } from '../../channel/messages';
import type { PathStatus } from '../../channel/transport';

/*
 * What the app posts by itself while the page may be asleep behind the camera. Every copy carries the write's own id, so
 * that whatever arrives twice counts once.
 */

const CLOUD_GONE_MS = 60_000;

/** The hall's hub, and the backend while there is a way to it. */
export function directSendTargets(paths: readonly PathStatus[] | null, now: number): PostTarget[] {
  const plan = judgePathPlan();
  const isApp = isAppLanMode();
  const lan = isApp ? liveLanBase() : plan.lan?.replace(/^ws/, 'http').replace(/\/+$/, '');
  const isLanEnough =
    isApp &&
    paths?.some(({ kind, up, organizer }) => kind === 'lan' && up && organizer) &&
    paths.some(({ kind, up, since }) => kind === 'cloud' && !up && now - since >= CLOUD_GONE_MS);
  const toCloud = plan.cloud && !isLanEnough && BACKEND_URL !== '';
  return [
    ...(lan ? [{ url: `${lan}/broadcast` }] : []),
    ...(toCloud ? [{ url: `${BACKEND_URL}/realtime/v1/api/broadcast`, key: BACKEND_ANON_KEY }] : []),
  ];
}

const post = (wire: JudgeWire) => ({
  id: wire.id,
  ev: wire.event,
  body: JSON.stringify(restBroadcastBody([wire])),
});
/** Says that the app sent it, not the page. */
const BY_APP: Pick<PhoneMessages['tap'], 'nb'> = { nb: 1 };
const marked = (wire: JudgeWire): JudgeWire => ({ ...wire, payload: { ...wire.payload, ...BY_APP } });

/** What one press wrote, behind everything that still waits for its answer. */
export function directSendBundle(
  written: readonly JudgeWire[],
  unanswered: readonly JudgeWire[],
  to: PostTarget[],
): BubbleAnswer['send'] {
  const ids = new Set(written.map(({ id }) => id));
  const wires = [...unanswered.filter(({ id }) => !ids.has(id)), ...written];
  return { to, msgs: wires.map((wire) => post(marked(wire))) };
}

export const liveMessage = (wire: JudgeWire | undefined, to: PostTarget[]): BubbleAnswer['live'] =>
  wire && to.length > 0 ? { to, msg: post(wire) } : undefined;

export const claimBeatMessage = (wire: JudgeWire | null, to: PostTarget[]): ClaimBeat | null =>
  wire && to.length > 0 ? { to, msg: post(marked(wire)) } : null;
