import { deskOfPage } from '../../../src/desk/store/useTournament';

// Nothing but the store, so that a test can press its actions without a screen.
Object.assign(window, { desk: deskOfPage().store });
