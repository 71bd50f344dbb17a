/*
 * Renders a button for each match it is given, in the given order; filtering by round or bracket
 * is up to the caller. The search marks hits instead of hiding the other matches.
 */
import type { EventState, Match, Stage } from '../../../engine/model/event';
import type { TournamentSession } from '../../store/deskStore';
import { TeamMatchButton } from '../standings/TeamMatchButton';
import type { BoardView } from './useBoardView';

type RoundMatchesProps = {
  t: EventState;
  store: TournamentSession;
  /**
   * Narrower than BoardView: openMatch needs to accept only an id here, never null, since nothing
   * in this list closes a match.
   */
  view: Pick<BoardView, 'regNo' | 'isHit'> & { openMatch: (id: string) => void };
  matches: Match[];
  stage?: Stage;
};

export function RoundMatches({ t, store, view, matches, stage }: RoundMatchesProps) {
  return matches.map((match) => (
    <TeamMatchButton
      key={match.id}
      t={t}
      match={match}
      regNo={view.regNo}
      store={store}
      hit={view.isHit(match)}
      stage={stage}
      onOpen={() => view.openMatch(match.id)}
    />
  ));
}
