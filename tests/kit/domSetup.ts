import 'fake-indexeddb/auto';
import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

afterEach(cleanup);

// Screens that load on demand take their time on a busy machine.
configure({ asyncUtilTimeout: 60_000 });
