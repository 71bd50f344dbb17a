import { execFileSync, spawn } from 'node:child_process';
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { schemaScript } from '../sql/schemaScript';

const PROGRAMS = '/usr/lib/postgresql';

/** One connection of its own: what it sends waits for others as a second desk or phone would. */
export type Session = { run: (sql: string) => Promise<string> };

export function postgresPrograms(): string | undefined {
  const newest = existsSync(PROGRAMS) ? readdirSync(PROGRAMS).sort((a, b) => Number(b) - Number(a))[0] : undefined;
  return newest && join(PROGRAMS, newest, 'bin');
}

/** A Postgres as hosts run it, in a folder that goes with it, loaded with the script of `npm run backend:sql`. */
export async function startPostgres(programs: string) {
  // Postgres refuses to run as root.
  const asRoot = process.getuid?.() === 0;
  const id = (flag: string) => Number(execFileSync('id', [flag, 'postgres'], { encoding: 'utf8' }));
  const owner = asRoot ? { uid: id('-u'), gid: id('-g') } : {};
  const folder = mkdtempSync(join(tmpdir(), 'korvanta-postgres-'));
  if (owner.uid !== undefined) chownSync(folder, owner.uid, owner.gid);
  const data = join(folder, 'data');
  const command = (program: string, ...args: string[]) =>
    execFileSync(join(programs, program), args, { ...owner, cwd: folder, stdio: 'ignore' });
  command('initdb', '-D', data, '-U', 'postgres', '-A', 'trust', '-E', 'UTF8', '--locale=C.UTF-8', '--no-sync');
  // Reached through a socket in the folder only, so no port can be taken.
  command('pg_ctl', '-D', data, '-w', '-o', `-k ${folder} -c listen_addresses='' -c fsync=off`, 'start');

  const connections: ReturnType<typeof spawn>[] = [];

  function connect(): Session {
    const psql = spawn('sh', ['-c', `exec '${programs}/psql' -qAtX -h '${folder}' -U postgres 2>&1`], {
      env: { ...process.env, PGOPTIONS: '-c client_min_messages=warning' },
    });
    connections.push(psql);
    let heard = '';
    let answer: ((text: string) => void) | undefined;
    psql.stdout.setEncoding('utf8').on('data', (text: string) => {
      heard += text;
      if (!heard.endsWith('<done>\n')) return;
      answer?.(heard.slice(0, -'<done>\n'.length).trim());
      heard = '';
    });
    return {
      run: (sql) =>
        new Promise((resolve) => {
          answer = resolve;
          psql.stdin.write(`${sql};\n\\echo <done>\n`);
        }),
    };
  }

  return {
    connect,
    loaded: await connect().run(schemaScript()),
    stop() {
      for (const connection of connections) connection.kill();
      command('pg_ctl', '-D', data, '-w', '-m', 'immediate', 'stop');
      rmSync(folder, { recursive: true });
    },
  };
}
