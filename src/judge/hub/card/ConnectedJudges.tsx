/*
 * Lists the judges now connected, each with the pairing they hold or a note that they are still
 * browsing. Above the list it can tell how many of them come over the laptop's Wi-Fi. Everything
 * is derived from the event and the view on each render; the component keeps no state.
 */
import type { EventState } from '../../../engine/model/event';
import { findEntry, findMatch } from '../../../engine/model/findInEvent';
import { Badge } from '../../../kit/layout/Badge';
import type { JudgesView } from '../panel/startJudgesPanel';

type ConnectedJudgesProps = {
  event: EventState;
  view: JudgesView;
  /** Phones have two ways to this laptop, and it counts those that come over the hall's Wi-Fi. */
  isWifiCounted: boolean;
  /**
   * Adds the advice about blocked Wi-Fi, which promises that the internet carries the scores, so
   * it must not show offline.
   */
  isOnline: boolean;
};

export function ConnectedJudges({ event, view, isWifiCounted, isOnline }: ConnectedJudgesProps) {
  // An overWifi of null hides the Wi-Fi line, whereas 0 is a real count and turns it into an
  // alert.
  const { judges, overWifi } = view;
  // An empty slot and an id that the event doesn't know both read as a dash.
  const nameOf = (entryId: string | null) => findEntry(event, entryId ?? '')?.displayName ?? '—';
  // A judge may name a match that this event doesn't have; the badge then says "a match".
  function pairOf(matchId: string) {
    const match = findMatch(event, matchId);
    return match ? `${nameOf(match.playerAId)} vs ${nameOf(match.playerBId)}` : 'a match';
  }
  return (
    <section className="kvt-judges__list">
      <h3>Connected judges {judges.length > 0 && `· ${judges.length}`}</h3>
      {isWifiCounted && overWifi !== null && judges.length > 0 && (
        <p className={overWifi === 0 ? 'kvt-judges__alert' : 'bx-hint'}>
          Wi-Fi: {overWifi} of {judges.length} judge{judges.length === 1 ? '' : 's'} reach this laptop over its Wi-Fi.
          {overWifi === 0 &&
            isOnline &&
            ' If app judges scanned the app QR, this Wi-Fi blocks phone-to-laptop traffic (client isolation) — start the laptop hotspot (Host-Offline-WiFi), put their phones on it, and have them rescan. The internet carries their scores until then.'}
        </p>
      )}
      {judges.length === 0 ? (
        <p className="bx-hint">No judges connected yet — have them scan the code.</p>
      ) : (
        <ul>
          {judges.map(({ judgeId, judgeName, matchId }) => (
            <li key={judgeId}>
              <span title={judgeName}>{judgeName}</span>
              <Badge tone={matchId ? 'accent' : 'neutral'}>{matchId ? pairOf(matchId) : 'browsing matches'}</Badge>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
