/*
 * Lists the player's notices and marks them read once they have been on screen. Choosing one turns
 * its link into a route for the parent, or just closes the panel when it leads nowhere. Above the
 * list stands a row about phone notifications, which keeps its own state and shows only while
 * there is something the player can do.
 */
import { useEffect, useState } from 'react';
import { askPushPermission, pushPermission, type PushPermission } from '../../backend/players/nativePush';
import { listNotifications, markNotificationsRead, type PlayerNotification } from '../../backend/players/notifications';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { injectSpectrumRingStyle } from '../../kit/people/spectrumRing';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { notificationAge, notificationText } from './notificationText';
import { routeNotificationLink, type NotificationRoute } from './routeNotificationLink';

const SHEET = `
.kvt-notice { align-items: flex-start; padding-block: var(--space-3); }
.kvt-notice--new { background: var(--accent-soft); }
.kvt-notice__text { flex: 1; min-width: 0; line-height: 1.45; overflow-wrap: anywhere; }
.kvt-notice__text small { display: block; color: var(--text-quiet); font-size: var(--text-xs); }
.kvt-notice__dot { flex: none; width: 8px; height: 8px; margin-top: 8px; border-radius: 50%; background: var(--accent); }
`;

/**
 * Values in meta have no fixed type, so the logo is used only when it is text. An empty avatar
 * falls through to it as well.
 */
const logoOf = ({ actorAvatar, meta }: PlayerNotification) =>
  actorAvatar || (typeof meta.orgLogo === 'string' ? meta.orgLogo : null);
/**
 * Ends in an empty string, not null, when nobody is named.
 */
const nameOf = ({ actorName, actorHandle, meta }: PlayerNotification) =>
  actorName || actorHandle || (typeof meta.orgName === 'string' ? meta.orgName : '');

/**
 * Defined outside the component, so each render hands useRead the same function; the wrapper also
 * keeps any arguments from reaching listNotifications.
 */
const readNotices = () => listNotifications();

type NotificationsPanelProps = {
  onClose: () => void;
  /**
   * Null is left out because the panel deals with a notice without a route itself, by closing.
   */
  onOpen: (route: Exclude<NotificationRoute, null>) => void;
};

/** All notices, the newest first. To have seen them is to have read them. */
export function NotificationsPanel({ onClose, onOpen }: NotificationsPanelProps) {
  injectStyleOnce('kvt-notice-style', SHEET);
  injectSpectrumRingStyle();
  const notices = useRead(readNotices);
  // Runs again whenever the list changes, so notices that come in with a later read are marked
  // too. When all are read already, no request is sent.
  useEffect(() => {
    // A bell that was closed while it loaded has shown nothing.
    if (document.visibilityState !== 'visible' || !notices.data?.some(({ read }) => !read)) return;
    // A failure only means that the bell goes on counting them.
    void markNotificationsRead().catch(() => {});
  }, [notices.data]);

  const choose = (notice: PlayerNotification) => {
    // All three kinds of place are allowed here, so the link alone decides where the notice leads.
    const route = routeNotificationLink(notice, { team: true, event: true, player: true });
    if (route) onOpen(route);
    else onClose();
  };

  // Error and list are drawn independently: a list that is already there stays visible under the
  // trouble message. With no data, "Loading…" shows only while a read is running, so a failed read
  // leaves just the message.
  return (
    <>
      <PushRow />
      {notices.error !== null && (
        <div style={{ padding: 'var(--space-4)' }}>
          <ReadTrouble read={notices} />
        </div>
      )}
      {!notices.data ? (
        notices.isReading && <p className="kvt-empty">Loading…</p>
      ) : notices.data.length === 0 ? (
        <p className="kvt-empty">Nothing yet. Follows and likes on your builds show up here. 🔔</p>
      ) : (
        <ul className="kvt-list">
          {notices.data.map((notice) => (
            <li key={notice.id}>
              <button
                type="button"
                className={classNames('kvt-line kvt-notice', !notice.read && 'kvt-notice--new')}
                onClick={() => choose(notice)}
              >
                <AuraAvatar src={logoOf(notice)} name={nameOf(notice)} aura={notice.actorAura} size={36} />
                <span className="kvt-notice__text">
                  {notificationText(notice)}
                  <small>{notificationAge(notice.createdAt)}</small>
                </span>
                {!notice.read && <span className="kvt-notice__dot" title="New" />}
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/** Only the Android app has notices of the phone's own. */
function PushRow() {
  // Starts as unavailable, so the row stays hidden until the real answer is in and doesn't flash
  // up for players who don't need it.
  const [permission, setPermission] = useState<PushPermission>('unavailable');
  useEffect(() => {
    void pushPermission().then(setPermission);
  }, []);
  // Only two answers leave something to do: "prompt" can still be asked here, while "denied" can
  // be undone only in the phone's settings.
  if (permission !== 'prompt' && permission !== 'denied') return null;
  // The button's answer goes back into the state: a yes removes the row, and a refusal swaps the
  // button for the hint about the settings.
  return (
    <div className="kvt-line" style={{ borderBottom: '1px solid var(--line)' }}>
      <span aria-hidden>📳</span>
      <span className="kvt-notice__text">
        {permission === 'prompt'
          ? 'Get these on your phone too — team invites and your next match, like a message.'
          : 'Phone notifications are off for Korvanta. Turn them on in your phone’s Settings → Apps → Korvanta → Notifications.'}
      </span>
      {permission === 'prompt' && (
        <Button size="sm" onClick={() => void askPushPermission().then(setPermission)}>
          Turn on
        </Button>
      )}
    </div>
  );
}
