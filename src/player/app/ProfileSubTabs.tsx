/*
 * Keeps the list of profile parts, and draws the tabs that switch between them.
 */
import { Tabs } from '../../kit/controls/Tabs';

const PROFILE_PARTS = [
  { id: 'overview', label: 'Overview' },
  { id: 'builds', label: 'Builds' },
  { id: 'matches', label: 'Matches' },
  { id: 'rivals', label: 'Rivals' },
] as const;

/**
 * Taken from the list, so a part added there widens this type too.
 */
export type ProfilePart = (typeof PROFILE_PARTS)[number]['id'];

/** The part that a place in the app names; without one, the overview. */
export const profilePartOf = (at: string | undefined): ProfilePart =>
  PROFILE_PARTS.find(({ id }) => id === at)?.id ?? 'overview';

type ProfileSubTabsProps = { part: ProfilePart; onOpen: (part: ProfilePart) => void };

export function ProfileSubTabs({ part, onOpen }: ProfileSubTabsProps) {
  // profilePartOf turns the id from Tabs back into a ProfilePart without a cast.
  return <Tabs variant="line" items={PROFILE_PARTS} value={part} onChange={(id) => onOpen(profilePartOf(id))} />;
}
