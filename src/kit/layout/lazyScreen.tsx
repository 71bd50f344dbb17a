import { createElement, useEffect, useState, type ComponentType } from 'react';
import { NotLoaded } from './LoadGuard';
import { CenteredNote } from './PageFrame';

/**
 * A screen with code of its own, for the way from the start of the page to its first tap. React's `lazy` keeps a
 * "Loading…" that it has shown for at least 300 ms, however soon the code is there; this one goes at once. `load` fetches
 * the code ahead of time.
 */
export function lazyScreen<Props extends object>(fetchCode: () => Promise<{ default: ComponentType<Props> }>) {
  let loaded: ComponentType<Props> | null = null;
  const load = async () => {
    loaded = (await fetchCode()).default;
  };
  function LazyScreen(props: Props) {
    const [screen, setScreen] = useState<{ of: typeof loaded; isMissing?: true }>({ of: loaded });
    useEffect(() => {
      if (loaded) return setScreen({ of: loaded });
      load().then(
        () => setScreen({ of: loaded }),
        () => setScreen({ of: null, isMissing: true }),
      );
    }, []);
    if (screen.isMissing) return <NotLoaded />;
    return screen.of ? createElement(screen.of, props) : <CenteredNote>Loading…</CenteredNote>;
  }
  return Object.assign(LazyScreen, { load });
}
