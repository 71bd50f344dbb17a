import { moveFocus } from '../../../kit/controls/moveFocus';
import { Badge } from '../../../kit/layout/Badge';
import { classNames } from '../../../kit/style/classNames';
import { optionCardStyle } from '../../../kit/style/styleTokens';

type RadioCardProps = {
  label: string;
  line: string;
  checked: boolean;
  soon?: boolean;
  /** Why it can't be chosen; stands in the place of its line. */
  why?: string;
  onPick: () => void;
};

export function RadioCard({ label, line, checked, soon = false, why, onPick }: RadioCardProps) {
  return (
    <button
      type="button"
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a card with two lines of text, not a dot with a label
      role="radio"
      aria-checked={checked}
      disabled={soon || why !== undefined}
      title={soon ? 'Coming soon' : why}
      className={classNames('desk-radio', checked && 'desk-radio--checked')}
      style={optionCardStyle}
      onClick={onPick}
      onKeyDown={moveFocus}
    >
      <span className="bx-row">
        <strong>{label}</strong>
        {soon && <Badge>Coming soon</Badge>}
      </span>
      <span className="desk-radio__line">{soon ? line : (why ?? line)}</span>
    </button>
  );
}
