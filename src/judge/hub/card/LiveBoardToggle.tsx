/*
 * Switches the live boards of one event on or off and explains what that does. The setting lives
 * in the liveNow store, not here: the checkbox writes to it, and the subscription brings the new
 * value back for rendering. While it is on, a second judging laptop adds a warning.
 */
import { useSyncExternalStore } from 'react';
import type { LiveNow } from '../../../desk/store/judges/liveNow';

type LiveBoardToggleProps = {
  /**
   * Names the event in the store, so the switch applies to this one alone.
   */
  tid: string;
  liveNow: LiveNow;
  /** This desk serves judges, and so does another one. */
  otherJudging: boolean;
};

/** Whether the public feed of a team event shows the boards as they are played. */
export function LiveBoardToggle({ tid, liveNow, otherJudging }: LiveBoardToggleProps) {
  // subscribeLiveNow is handed over detached from its object, so it must work without `this`. It
  // should also stay the same function between renders, because React subscribes anew whenever it
  // gets a different one.
  const isOn = useSyncExternalStore(liveNow.subscribeLiveNow, () => liveNow.isLiveNowOn(tid));
  return (
    <div className={isOn ? 'kvt-live kvt-live--on' : 'kvt-live'}>
      <label>
        <input type="checkbox" checked={isOn} onChange={() => liveNow.setLiveNowOn(tid, !isOn)} />
        <b>Show who's on the board now + live points {isOn ? '· ON' : '· off'}</b>
      </label>
      <p className="bx-hint">
        Live feed only: when a board starts, the judge's phone tells this laptop its two players, then their battle
        points as they are scored, and the feed shows them (“Board 2 · LIVE — Tobin 3–2 Aldo”). Results never come from
        this — a board still counts only when its judge confirms it. Off = the feed names a player only after their
        board is played. Applies to this event on this laptop — the one the judges scanned. Only this laptop knows the
        board in play: run judging from ONE laptop (a second judging laptop's updates leave it out), and keep this one
        open — other desks' own changes can hide it for a few seconds until this laptop syncs again.
      </p>
      {isOn && otherJudging && (
        <p role="alert" className="kvt-judges__alert">
          ⚠ Another laptop is running judging for this event too. Each laptop knows only its own judges' boards, so the
          feed shows them in turn, and both laptops now update it half as often. Move every judge to ONE laptop (they
          scan its QR again).
        </p>
      )}
    </div>
  );
}
