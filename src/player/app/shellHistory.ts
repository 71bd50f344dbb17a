import type { MatchHistoryItem } from '../../backend/players/publicProfile';
import type { TeamPopup } from '../teams/teamPopups';

/*
 * Where a player is in the app, and what a press makes of it. Each entry of the browser's history holds one place, so
 * Back and a reload show exactly what was there. One sheet at most lies over a tab: a sheet opened from another takes
 * its entry over, and one Back leads from any sheet to the tab below it.
 */

export const APP_TAB_IDS = ['home', 'events', 'community', 'rankings', 'profile'] as const;
export type AppTab = (typeof APP_TAB_IDS)[number];

export type Sheet =
  | { name: 'notices' }
  | { name: 'player'; handle: string }
  | { name: 'match'; match: MatchHistoryItem }
  | { name: 'editProfile' }
  | { name: 'scanJudgeQr' }
  // Pop-ups: they come by themselves, and only while nothing else lies over the tab.
  | { name: 'teamInvite'; popup: TeamPopup }
  | { name: 'pushAsk' };

export type Place = {
  kvtTab: AppTab;
  /** A page inside the tab: the slug of a community, or a part of the profile. */
  kvtAt?: string;
  kvtSheet?: Sheet;
  /** Who was there; nobody's when a guest was. */
  kvtUser?: string | null;
};

export type Press = 'close' | { sheet: Sheet } | { popup: Sheet } | { tab: AppTab; at?: string };

/** What has to happen to the browser's history; null when nothing has. */
export type Step = 'back' | { push: Place } | { replace: Place } | null;

export function stepFor(here: Place, press: Press): Step {
  const overSheet = here.kvtSheet !== undefined;
  if (press === 'close') return overSheet ? 'back' : null;
  if ('popup' in press) return overSheet ? null : stepFor(here, { sheet: press.popup });
  if ('sheet' in press) {
    const { kvtTab, kvtAt } = here;
    // An entry may hold more than its place: that a deck's form stands there is true below the sheet only.
    const place: Place = { kvtTab, kvtAt, kvtSheet: press.sheet };
    return overSheet ? { replace: place } : { push: place };
  }
  const isHere = here.kvtTab === press.tab && here.kvtAt === press.at;
  if (isHere) return overSheet ? 'back' : null;
  const place: Place = { kvtTab: press.tab, ...(press.at !== undefined && { kvtAt: press.at }) };
  return overSheet ? { replace: place } : { push: place };
}

export const isAppTab = (value: unknown): value is AppTab => APP_TAB_IDS.some((id) => id === value);

/** The place that an entry holds. An entry that is not ours is Home, and so is one of whoever used this phone before. */
export function placeOf(state: unknown, userId: string | null): Place {
  const place = (state ?? {}) as Place;
  const isOurs = isAppTab(place.kvtTab) && (!place.kvtUser || place.kvtUser === userId);
  return isOurs ? place : { kvtTab: 'home' };
}
