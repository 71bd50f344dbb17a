import { useLayoutEffect, useRef } from 'react';
import { Button } from '../../../kit/Button';
import { injectStyleOnce } from '../../../kit/injectStyleOnce';

const SHEET = `
.bx-moves { display: inline-flex; flex: none; gap: 4px; }
.bx-moves .bx-btn { width: 40px; padding: 0; }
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

/** ▲ and ▼ of one row. At the end of its way the focus goes to the button that leads back. */
export function MoveButtons({ name, upHint, downHint, isFirst, isLast, onMove }: MoveButtonsProps) {
  injectStyleOnce('bx-moves-style', SHEET);
  const box = useRef<HTMLSpanElement>(null);
  const pressed = useRef(false);
  useLayoutEffect(() => {
    if (!pressed.current) return;
    pressed.current = false;
    if (isFirst || isLast) {
      box.current?.querySelector<HTMLElement>(isFirst ? 'button:last-child' : 'button:first-child')?.focus();
    }
  }, [isFirst, isLast]);

  const press = (by: 1 | -1) => {
    pressed.current = true;
    onMove(by);
  };
  return (
    <span ref={box} className="bx-moves">
      <Button
        type="button"
        variant="secondary"
        size="sm"
        title={upHint}
        aria-label={`Move ${name} up`}
        disabled={isFirst}
        onClick={() => press(-1)}
      >
        ▲
      </Button>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        title={downHint}
        aria-label={`Move ${name} down`}
        disabled={isLast}
        onClick={() => press(1)}
      >
        ▼
      </Button>
    </span>
  );
}
