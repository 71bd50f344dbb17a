import { fsyncSync } from 'node:fs';
import { NodeFS } from '@electric-sql/pglite/nodefs';

type Settings = Parameters<NodeFS['init']>[1];
type Files = { NODEFS: { stream_ops: { fsync?: (stream: { nfd: number }) => number } } };

/**
 * A folder in which "written" means on the disk. The embedded Postgres leaves that to the system, and a laptop whose
 * battery dies would lose the last half minute or the whole database.
 */
export class DurableFolder extends NodeFS {
  override async init(...[database, settings]: Parameters<NodeFS['init']>) {
    const { emscriptenOpts } = await super.init(database, settings);
    const syncFiles = (files: unknown) => {
      (files as Files).NODEFS.stream_ops.fsync = ({ nfd }) => {
        fsyncSync(nfd);
        return 0;
      };
    };
    const preRun = [syncFiles, ...((emscriptenOpts.preRun ?? []) as unknown[])] as Settings['preRun'];
    return { emscriptenOpts: { ...emscriptenOpts, preRun } };
  }
}

/** Postgres has to ask for it, and in the one way that is passed on. */
export const DURABLE_PARAMS = ['-c', 'fsync=on', '-c', 'wal_sync_method=fsync'];
