/*
 * Shows the judge how the phone is connected to the organizer's laptop: a badge for the link as a
 * whole, a dot for each path in use, and a notice for when the local path has failed. Being
 * connected and hearing the laptop are treated as separate facts throughout. The two plain
 * functions help a caller decide when to show the notice and whether a new path list differs from
 * the last.
 */
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import type { PathStatus } from '../../channel/transport';
import type { LinkStatus } from '../link/startJudgeLink';

const OFFLINE_HINT =
  "You're online, but the organizer's laptop isn't on the channel. Your scores are held and re-sent the moment it's back.";

type ConnectionBadgeProps = { state: LinkStatus; orgPresent: boolean; onReconnect: () => void };

export function ConnectionBadge({ state, orgPresent, onReconnect }: ConnectionBadgeProps) {
  if (state === 'connected') {
    return orgPresent ? (
      <Badge tone="win" dot>
        Connected
      </Badge>
    ) : (
      <Badge tone="draw" dot pulse title={OFFLINE_HINT}>
        Hub offline
      </Badge>
    );
  }
  if (state === 'connecting') {
    return (
      <Badge dot pulse>
        Connecting…
      </Badge>
    );
  }
  // Whatever is neither connected nor connecting ends up here, the one state with a button to
  // retry by hand.
  return (
    <span className="kvt-judge__again">
      <Badge tone="draw" dot pulse>
        Reconnecting…
      </Badge>
      <Button type="button" variant="outline" size="sm" onClick={onReconnect}>
        Reconnect
      </Button>
    </span>
  );
}

const PATHS = [
  { kind: 'lan', name: 'Wi-Fi' },
  { kind: 'cloud', name: 'Internet' },
] as const;

/**
 * A missing path is "off", which is different from one that is in use but "down".
 */
function pathWord(path: PathStatus | undefined): string {
  if (!path) return 'off';
  if (!path.up) return 'down';
  return path.organizer ? 'connected' : 'up, laptop not heard';
}

export function PathDots({ paths }: { paths: readonly PathStatus[] }) {
  // Follows the order of `PATHS`, not that of the argument. The next line relies on it, taking
  // Wi-Fi first and internet second.
  const ways = PATHS.map((way) => ({ ...way, path: paths.find(({ kind }) => kind === way.kind) }));
  const [wifi, internet] = ways.map(({ path }) => pathWord(path));
  return (
    <output
      className="kvt-judge__paths"
      aria-label={`Wi-Fi ${wifi}, internet ${internet}`}
      title="Your scores go over every path that is up — the laptop's Wi-Fi and the internet. One is enough."
    >
      {ways.map(({ kind, name, path }) => {
        // An absent path gets no dot, though the label still reads it out as "off".
        if (!path) return null;
        const color = !path.up ? 'var(--text-quiet)' : path.organizer ? 'var(--win)' : 'var(--accent)';
        return (
          <span key={kind}>
            {name} <span style={{ color }}>{path.up ? '●' : '○'}</span>
          </span>
        );
      })}
    </output>
  );
}

const WIFI_GONE_MS = 30_000;

/**
 * `now` and `since` must come from the same clock, in milliseconds. Down for 29 999 isn't reported
 * yet, 30 000 is; a list without a `lan` path gives false.
 */
export function isWifiPathDown(paths: readonly PathStatus[], now: number): boolean {
  return paths.some(({ kind, up, since }) => kind === 'lan' && !up && now - since >= WIFI_GONE_MS);
}

/**
 * Compares kind, state and organizer in order and leaves out `since`, so a change in time alone
 * counts as the same. Null equals only null.
 */
export function samePathStatus(a: readonly PathStatus[] | null, b: readonly PathStatus[] | null): boolean {
  if (!a || !b) return a === b;
  const text = (paths: readonly PathStatus[]) =>
    paths.map(({ kind, up, organizer }) => `${kind} ${up} ${organizer}`).join();
  return text(a) === text(b);
}

export function WifiNotice({ paths }: { paths: readonly PathStatus[] }) {
  // A cloud path that is up without the laptop on it doesn't count, as the scores wouldn't reach
  // it.
  const internet = paths.some(({ kind, up, organizer }) => kind === 'cloud' && up && organizer);
  return (
    <output className="kvt-tell">
      <b style={{ color: 'var(--accent-text)' }}>Wi-Fi: can’t reach the laptop.</b> Put this phone on the laptop’s
      Wi-Fi/hotspot, then rescan the QR (Leave → scan).{' '}
      {internet
        ? 'The internet is carrying your scores for now.'
        : 'Your scores stay saved on this phone until a path is back.'}
    </output>
  );
}
