import type { AdminAccountRow } from '../../backend/administration';
import { injectStyleOnce } from '../../kit/injectStyleOnce';
import { ORGANIZER_SHEET } from '../organizerSheet';
import { AdminConsoleCard } from './AdminConsoleCard';

type AdminTabProps = {
  listAccounts: () => Promise<AdminAccountRow[]>;
  setOrgVerified: (orgId: string, verified: boolean) => Promise<void>;
};

/** What the platform's administrators look after. Each card reads for itself. */
export default function AdminTab(_props: AdminTabProps) {
  injectStyleOnce('organizer-style', ORGANIZER_SHEET);
  return (
    <div className="bx-stack">
      <AdminConsoleCard />
    </div>
  );
}
