import { eliminationMode } from '../bracket/eliminationMode';
import type { EventConfig } from '../model/event';
import { withBracketOnly, withKeys } from './configOps';
import type { ReplayResult } from './replayOpLog';

/** The configuration as the organizer set it, for a new event; `straight` is set when it was a straight bracket. */
export function effectiveConfig({ tournament, chosen = {} }: Pick<ReplayResult, 'tournament' | 'chosen'>): {
  config: EventConfig;
  straight: 'single' | 'double' | null;
} {
  const { config } = tournament;
  const restored = withBracketOnly(withKeys(config, chosen, Object.keys(chosen) as (keyof EventConfig)[]), false);
  if (!config.bracketOnly) return { config: restored, straight: null };
  const straight = eliminationMode(config);
  return {
    config: { ...restored, bracketOnly: true, topCut: 0, autoTopCut: false, elimination: straight },
    straight,
  };
}
