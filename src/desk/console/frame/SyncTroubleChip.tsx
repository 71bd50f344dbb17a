/*
 * Shows a chip when the browser is offline or syncing has been failing, and nothing otherwise.
 */
import { useOnline } from '../../../kit/hooks/useOnline';
import { Badge } from '../../../kit/layout/Badge';
import { inlineHintStyle } from '../../../kit/style/styleTokens';
import { formatWhen } from '../../../shared/dates';

/** Says that this laptop doesn't reach the cloud, and that nothing is lost by it. */
export function SyncTroubleChip({ troubleSince }: { troubleSince: number | null }) {
  const isOnline = useOnline();
  // Being offline shows at once, even with no trouble recorded. Past this line, online implies a
  // time in `troubleSince`, which the `!` below relies on.
  if (isOnline && troubleSince === null) return null;
  return (
    <output className="bx-row" title="Keep it on and connected; it uploads by itself as soon as it can.">
      <Badge tone="draw" dot>
        {isOnline ? `Not syncing since ${formatWhen(troubleSince!).replace(/^at /, '')}` : 'Offline'}
      </Badge>
      <span style={inlineHintStyle}>Results are safe on this laptop</span>
    </output>
  );
}
