import { createElement, useEffect, useState, type ComponentType } from 'react';
import { CenteredNote } from './PageFrame';

/**
 * A screen with code of its own, for the way from the start of the page to its first tap. React's `lazy` keeps a
 * "Loading…" that it has shown for at least 300 ms, however soon the code is there; this one goes at once.
 */
export function lazyScreen<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>) {
  return function LazyScreen(props: Props) {
    const [screen, setScreen] = useState<{ of?: ComponentType<Props>; error?: unknown }>({});
    useEffect(() => {
      load().then(
        (module) => setScreen({ of: module.default }),
        (error: unknown) => setScreen({ error }),
      );
    }, []);
    if ('error' in screen) throw screen.error;
    return screen.of ? createElement(screen.of, props) : <CenteredNote>Loading…</CenteredNote>;
  };
}
