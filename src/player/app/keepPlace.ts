type Place = {
  /** What a link, a notice or a button has opened, until the player goes on from there. */
  opened?: { box: Element; block: ScrollLogicalPosition };
  /** What the player looks at or has touched, and how far down the tab's column it begins. */
  seen?: { box: Element; at: number; height: number };
  scrollTop?: number;
  /** Since something was opened or pressed. */
  hasScrolled?: boolean;
};

/** By the scrolling box of a tab. */
const places = new WeakMap<Element, Place>();
const placeIn = (tab: Element) => places.get(tab) ?? places.set(tab, {}).get(tab)!;

const isShown = (box: Element) => box.getClientRects().length > 0;
const cardsOf = (tab: Element) => [...tab.firstElementChild!.children];
const topIn = (tab: Element, box: Element) =>
  box.getBoundingClientRect().top - tab.firstElementChild!.getBoundingClientRect().top;

/** Into view, and kept there while the tab still gets its content. */
export function openInView(box: Element | null, block: ScrollLogicalPosition): void {
  box?.scrollIntoView({ block });
  const tab = box?.closest<HTMLElement>('.kvt-tab');
  if (!box || !tab) return;
  // From here on only the player scrolls.
  tab.style.overflowAnchor = 'none';
  Object.assign(placeIn(tab), { opened: { box, block }, hasScrolled: false });
  look(tab, box);
}

/** Whoever has scrolled since they asked for it, or does something else by now, isn't fetched back by what comes late. */
export function hasGoneOn(box: Element): boolean {
  const tab = box.closest('.kvt-tab');
  if (!tab) return false;
  const { hasScrolled, seen } = placeIn(tab);
  return hasScrolled === true || (seen !== undefined && isShown(seen.box) && !seen.box.contains(box));
}

function look(tab: Element, box = cardInView(tab)): void {
  Object.assign(placeIn(tab), {
    seen: box && { box, at: topIn(tab, box), height: box.clientHeight },
    scrollTop: tab.scrollTop,
  });
}

/** The first card that begins in view, unless the one before it fills half of the view. */
function cardInView(tab: Element): Element | undefined {
  const view = tab.getBoundingClientRect();
  return cardsOf(tab).find((card) => {
    const { top, bottom } = card.getBoundingClientRect();
    return top >= view.top || bottom > view.top + view.height / 2;
  });
}

/** What became of a press stands at the end of its card. */
const ANSWER_PX = 100;

const ACTIONS = ['pointerdown', 'keydown', 'click'];

/**
 * For the scrolling box of a tab: what the player sees keeps its place while cards above it grow. By itself a browser holds
 * what crosses the upper edge, and Safari nothing. While somebody scrolls, those that can do it in step with the finger.
 */
export function keepPlace(tab: HTMLElement): () => void {
  const place = placeIn(tab);

  function follow() {
    const { seen } = place;
    if (!seen || !isShown(seen.box)) return look(tab);
    const grown = Math.round(topIn(tab, seen.box) - seen.at);
    // Scrolling by nothing would end a swipe, too.
    if (grown && tab.scrollTop > 0) tab.scrollBy(0, grown);
    look(tab, seen.box);
  }

  /** Fingers, wheels and keys are not all that scrolls: there are scrollbars and screen readers. */
  function hasPlayerScrolled(): boolean {
    const { scrollTop = 0 } = place;
    const isAtEnd = tab.scrollTop + tab.clientHeight >= tab.scrollHeight - 1;
    // A tab whose content gets shorter goes back to its new end by itself.
    return isAtEnd ? tab.scrollTop > scrollTop : tab.scrollTop !== scrollTop;
  }

  /** What is touched may grow, and must not move under the thumb then. */
  function acted({ target }: Event) {
    Object.assign(place, { opened: undefined, hasScrolled: false });
    // Chrome 109 doesn't tell that a scroll has ended.
    tab.style.overflowAnchor = 'none';
    look(tab, (target as Element).closest('article, .kvt-tab__column > *') ?? place.seen?.box);
  }

  function keep() {
    if (getComputedStyle(tab).overflowAnchor === 'auto') return;
    const hasScrolled = hasPlayerScrolled();
    const { height = 0 } = place.seen ?? {};
    follow();
    const { opened, seen } = place;
    if (hasScrolled) {
      Object.assign(place, { opened: undefined, hasScrolled });
      tab.style.overflowAnchor = '';
      look(tab);
    } else if (opened && isShown(opened.box)) openInView(opened.box, opened.block);
    else if (seen && seen.height < height) showEnd(seen.box);
  }

  /** A long card that gets short may end above the view, and another one lie where the player pressed. */
  function showEnd(box: Element) {
    if (box.getBoundingClientRect().bottom > tab.getBoundingClientRect().top + ANSWER_PX) return;
    box.scrollIntoView({ block: 'nearest' });
    look(tab, box);
  }

  function rest() {
    if (tab.style.overflowAnchor === 'none') return;
    tab.style.overflowAnchor = 'none';
    look(tab);
  }

  // Shown again, the tab has what the app has learned since it was left.
  follow();
  tab.style.overflowAnchor = 'none';
  const sizes = new ResizeObserver(keep);
  sizes.observe(tab);
  sizes.observe(tab.firstElementChild!);
  tab.addEventListener('scroll', keep, { passive: true });
  tab.addEventListener('scrollend', rest);
  ACTIONS.forEach((action) => tab.addEventListener(action, acted, { capture: true, passive: true }));
  return () => {
    rest();
    sizes.disconnect();
    tab.removeEventListener('scroll', keep);
    tab.removeEventListener('scrollend', rest);
    ACTIONS.forEach((action) => tab.removeEventListener(action, acted, { capture: true }));
  };
}
