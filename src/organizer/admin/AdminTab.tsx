/*
 * Lays out the administrators' cards in one column and connects the two that depend on each other.
 * The list of accounts is read here and not in AccountsCard, because CreateOrganizerCard needs its
 * reload once somebody was added. The remaining cards get no props.
 */
import type { AdminAccountRow } from '../../backend/communities/administration';
import { useRead } from '../../kit/hooks/useRead';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { ORGANIZER_SHEET } from '../organizerSheet';
import type { SetOrgVerified } from './AccountRow';
import { AccountsCard } from './AccountsCard';
import { AdminConsoleCard } from './AdminConsoleCard';
import { AdminEventsCard } from './AdminEventsCard';
import { AdminPlayersCard } from './AdminPlayersCard';
import { CreateOrganizerCard } from './CreateOrganizerCard';
import { GlobalSponsorCard } from './GlobalSponsorCard';
import { PointsSchemeCard } from './PointsSchemeCard';
import { RecalcsWaitingCard } from './RecalcsWaitingCard';

type AdminTabProps = {
  /** Keeps its identity: the list is read anew with every other one. */
  listAccounts: () => Promise<AdminAccountRow[]>;
  /**
   * Passed on to AccountsCard as it is; nothing here calls it.
   */
  setOrgVerified: SetOrgVerified;
};

/** What the platform's administrators look after. Each card reads for itself. */
export default function AdminTab({ listAccounts, setOrgVerified }: AdminTabProps) {
  // Runs with every render, under a fixed name, before the cards that use the sheet's classes are
  // returned.
  injectStyleOnce('organizer-style', ORGANIZER_SHEET);
  const accounts = useRead(listAccounts);
  return (
    <div className="bx-stack">
      <AdminConsoleCard />
      <CreateOrganizerCard onCreated={accounts.reload} />
      <AccountsCard accounts={accounts} setOrgVerified={setOrgVerified} />
      <AdminPlayersCard />
      <PointsSchemeCard />
      <RecalcsWaitingCard />
      <AdminEventsCard />
      <GlobalSponsorCard />
    </div>
  );
}
