import { Badge } from '../../../kit/Badge';
import { formatWhen } from '../../../shared/dates';

/** Says since when this laptop has not reached the cloud. */
export function SyncTroubleChip({ troubleSince }: { troubleSince: number | null }) {
  if (troubleSince === null) return null;
  return (
    <Badge
      tone="draw"
      dot
      title="Results are safe on this laptop. Keep it on and connected; it uploads by itself as soon as it can."
    >
      Not syncing since {formatWhen(troubleSince).replace(/^at /, '')}
    </Badge>
  );
}
