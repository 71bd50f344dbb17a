import { useEffect, useRef, useState } from 'react';
import { fetchOrgDashboard } from '../../backend/communities/orgDashboard';
import { errorMessage } from '../../shared/errorMessage';
import { eventOpenFailureText } from '../../shared/texts';
import { isUuid } from '../../shared/uuidOfBytes';
import type { DeskSession } from '../store/deskStore';

type PostRequest = { id: string; mode: 'run' | 'prepare' };

function readPostRequest(): PostRequest | null {
  const query = new URLSearchParams(location.search);
  const run = query.get('run');
  const id = run || query.get('prepare');
  return id ? { id, mode: run ? 'run' : 'prepare' } : null;
}

/** A request is carried out once; a reload must not repeat it. */
function forgetInAddress(...names: string[]) {
  const address = new URL(location.href);
  for (const name of names) address.searchParams.delete(name);
  history.replaceState(history.state, '', address);
}

export async function openCloudEvent(session: DeskSession, id: string) {
  if (!isUuid(id)) return window.alert('That event link is wrong — copy it again, or open the event from the list.');
  try {
    const outcome = await session.openCloud(id);
    if (outcome !== 'ok') window.alert(eventOpenFailureText(outcome));
  } catch {
    window.alert('Could not open that event — check the connection and try again.');
  }
}

/**
 * Links from the community hub lead here: `?open=<event id>` opens an event, `?run=` and `?prepare=` with the id of a
 * post on the events board start the event that the post announces. They wait until the session may do it. True while
 * one is being carried out.
 */
export function useAddressRequests(session: DeskSession): boolean {
  const [eventId] = useState(() => new URLSearchParams(location.search).get('open'));
  const [post] = useState(readPostRequest);
  const [working, setWorking] = useState(false);
  const done = useRef({ open: false, post: false });
  const { loaded, orgVerified, orgId, isAdmin } = session;
  // Administrators may open every event, and a new installation's has no organization yet.
  const mayOpen = loaded && (orgId !== null || isAdmin);

  useEffect(() => {
    if (!eventId || !mayOpen || done.current.open) return;
    done.current.open = true;
    forgetInAddress('open');
    setWorking(true);
    void openCloudEvent(session, eventId).finally(() => setWorking(false));
  }, [eventId, mayOpen, session]);

  useEffect(() => {
    if (!post || !loaded || !orgVerified || !orgId || done.current.post) return;
    done.current.post = true;
    setWorking(true);
    void startPost(session, orgId, post)
      .catch((error: unknown) => window.alert(errorMessage(error)))
      .finally(() => setWorking(false));
  }, [post, loaded, orgVerified, orgId, session]);

  return working;
}

async function startPost(session: DeskSession, orgId: string, { id, mode }: PostRequest) {
  session.newEvent();
  const dashboard = await fetchOrgDashboard(orgId).catch(() => null);
  if (!dashboard) throw new Error('Could not read the events board — check the connection and reload this page.');
  forgetInAddress('run', 'prepare');
  const post = dashboard.eventsList.find((candidate) => candidate.id === id);
  if (!post) throw new Error('That event is no longer on the events board. It may have been deleted.');
  const { title, tournamentId, status } = post;
  if (mode === 'prepare') await session.prepareCommunityEvent(id, title, tournamentId);
  else if (tournamentId && status !== 'upcoming') await openCloudEvent(session, tournamentId);
  else await session.runCommunityEvent(id, title, tournamentId, status);
}
