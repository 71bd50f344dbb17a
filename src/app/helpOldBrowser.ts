/*
 * Adds what the page uses and older browsers lack: Safari 15 and the first Safari 16, on which some iPhones stay, and
 * Chrome 109, the last one for Windows 7 and 8. Only browsers without `Array.fromAsync`, which is newer than all that is
 * added here, download this file, ahead of everything that needs it.
 */

type Test = (item: unknown, at: number, list: unknown[]) => unknown;

function findLastIndex(this: unknown[], test: Test): number {
  let at = this.length;
  while (at-- > 0) if (test(this[at], at, this)) break;
  return at;
}

function at<Item>(this: ArrayLike<Item>, index: number): Item | undefined {
  return this[index < 0 ? this.length + index : index];
}

add(Array.prototype, {
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    return [...this].sort(compare);
  },
  toReversed(this: unknown[]) {
    return [...this].reverse();
  },
  findLastIndex,
  findLast(this: unknown[], test: Test) {
    return this[findLastIndex.call(this, test)];
  },
  at,
});
add(String.prototype, { at });
add(Object, { hasOwn: (owner: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(owner, key) });
add(globalThis, { structuredClone: copy });
add(AbortSignal, {
  timeout(ms: number) {
    const controller = new AbortController();
    setTimeout(() => controller.abort(), ms);
    return controller.signal;
  },
});

// Without mixed colours a main button would lose its ground under the pointer, and a marked row its mark.
const tints = document.createElement('style');
tints.textContent = `@supports not (color: color-mix(in srgb, red, red)) {
  :root {
    --accent-600: var(--accent); --accent-300: var(--accent);
    --accent-soft: rgb(255 255 255 / 8%); --accent-line: var(--accent-text);
  }
}`;
document.head.append(tints);

function add(owner: object, functions: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(functions)) {
    // Not enumerable, as the browser's own: a loop over a list's keys must not meet it.
    if (!(name in owner)) Object.defineProperty(owner, name, { value, configurable: true, writable: true });
  }
}

/** Of what the page keeps: records, lists, sets and maps of plain values. */
function copy(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copy);
  if (value instanceof Set) return new Set([...value].map(copy));
  if (value instanceof Map) return new Map([...value].map(([key, of]) => [key, copy(of)]));
  if (typeof value !== 'object' || !value || Object.getPrototypeOf(value) !== Object.prototype) return value;
  return Object.fromEntries(Object.entries(value).map(([key, of]) => [key, copy(of)]));
}

export {};
