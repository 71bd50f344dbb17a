import { Button } from '../../../kit/controls/Button';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';

const SHEET = `
.bx-moves { display: inline-flex; flex: none; gap: 4px; }
.bx-moves .bx-btn { width: 40px; padding: 0; }
.bx-moves [aria-disabled='true'] { opacity: 0.45; pointer-events: none; }
@media (pointer: coarse) { .bx-moves .bx-btn { width: 44px; height: 44px; } .bx-moves .bx-btn::after { content: none; } }
`;

type MoveButtonsProps = {
  /** What moves, for whoever hears the buttons. */
  name: string;
  /** What the place means. */
  upHint: string;
  downHint: string;
  isFirst: boolean;
  isLast: boolean;
  onMove: (by: 1 | -1) => void;
};

/** ▲ and ▼ of one row. */
export function MoveButtons({ name, upHint, downHint, isFirst, isLast, onMove }: MoveButtonsProps) {
  injectStyleOnce('bx-moves-style', SHEET);
  const moves = [
    { by: -1, sign: '▲', label: `Move ${name} up`, title: upHint, isAtEnd: isFirst },
    { by: 1, sign: '▼', label: `Move ${name} down`, title: downHint, isAtEnd: isLast },
  ] as const;
  return (
    <span className="bx-moves">
      {moves.map(({ by, sign, label, title, isAtEnd }) => (
        <Button
          key={by}
          type="button"
          variant="secondary"
          size="sm"
          title={title}
          aria-label={label}
          // Not "disabled": at the end of its way the row would lose the focus of whoever moves it by keyboard.
          aria-disabled={isAtEnd}
          onClick={() => !isAtEnd && onMove(by)}
        >
          {sign}
        </Button>
      ))}
    </span>
  );
}
