/*
 * Runs the start script as a real child process on a temporary data folder and judges it by its
 * output, exit code, files and raw answers on the port. `start` settles when the program serves or
 * ends, and `end` sends a signal and waits for the exit. The tests share `folder`, `port` and
 * `server` and must run in order: the early ones need the running server, Ctrl-C then stops it,
 * and the last two spoil its data on purpose.
 */
import { spawn, spawnSync, type ChildProcess } from 'node:child_process';
import { cpSync, existsSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import ws from 'ws';
import { openDatabase } from '../../services/backend/openDatabase';
import { NEWER_DATA } from '../../services/backend/sql/schemaScript';
import { HANDLE_LOGIN_DOMAIN } from '../../src/config';
import { freePort } from '../browser/kit';

let folder: string;
let port: number;
let server: Started;

/**
 * `output` is the text up to the moment `start` settled and does not grow afterwards. `code` is
 * null for a process that serves, or one that a signal killed.
 */
type Started = { process: ChildProcess; output: string; code: number | null };

/** Ends with the process, or when it serves. */
function start(environment: Record<string, string> = {}, ...options: string[]): Promise<Started> {
  // `environment` comes last, so a test can replace the port and the data folder.
  const env = { ...process.env, PORT: String(port), DATA_DIR: join(folder, 'data'), ...environment };
  const started = spawn('node', ['scripts/start.mjs', ...options], { env });
  return new Promise((resolve) => {
    let output = '';
    const read = (text: Buffer) => {
      // Collected over all chunks, since the awaited sentence may arrive in pieces.
      output += text.toString();
      if (output.includes('Ctrl-C ends it')) resolve({ process: started, output, code: null });
    };
    started.stdout.on('data', read);
    started.stderr.on('data', read);
    // `close` comes after both output streams have ended, so a refusal's text is complete. Once
    // the program serves, this second `resolve` has no effect.
    started.once('close', (code) => resolve({ process: started, output, code }));
  });
}

const end = (signal: NodeJS.Signals) =>
  new Promise<number | null>((resolve) => {
    server.process.once('close', resolve);
    // `kill` returns false when the process is already gone; `close` would not come again, so the
    // known exit code is used.
    if (!server.process.kill(signal)) resolve(server.process.exitCode);
  });

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'korvanta-'));
  port = await freePort();
  server = await start();
});
afterAll(async () => {
  await end('SIGKILL');
  rmSync(folder, { recursive: true });
});

test('killed in the middle of writing, it comes back with every write it had answered', async () => {
  // Only the first start on a fresh folder prints the password, so this test relies on the output
  // from `beforeAll`.
  const [, username, password] = /Sign in as "(.+)" with the password "(.+)"/.exec(server.output)!;
  const address = `http://localhost:${port}`;
  const key = /"korvanta-backend" content="(.+?)"/.exec(await (await fetch(address)).text())![1]!;
  const client = createClient(address, key, { realtime: { transport: ws as never } });
  const email = `${username}@${HANDLE_LOGIN_DOMAIN}`;
  expect((await client.auth.signInWithPassword({ email, password: password! })).error).toBeNull();
  const org: unknown = (await client.rpc('ensure_my_workspace')).data;

  const answered: string[] = [];
  let ended = false;
  const writing = (async () => {
    while (!ended) {
      const id = crypto.randomUUID();
      const { error } = await client.from('tournaments').insert({ id, org_id: org, name: 'Cup' });
      // Only inserts answered without an error count. The kill follows the twentieth, and its exit
      // code of null ends the loop.
      if (!error) answered.push(id);
      if (answered.length === 20) ended = (await end('SIGKILL')) === null;
    }
  })();
  await writing;

  // Same port and data folder, so the client made before the kill goes on working, its session
  // included.
  server = await start();
  expect(server.output).not.toContain('Sign in as');
  const { data, error } = await client.from('tournaments').select('id').in('id', answered);
  expect([error, data?.length]).toEqual([null, answered.length]);
  expect((await client.auth.refreshSession()).error).toBeNull();
});

test.each([
  ['a second one on the same data', { PORT: '1' }, /^Korvanta already runs on the data folder .+\n$/],
  ['a taken port', { DATA_DIR: 'other' }, /^Port \d+ is used by another program: .+\n$/],
  [
    'a folder that cannot be',
    { DATA_DIR: '/dev/null/data' },
    /^The data folder \/dev\/null\/data cannot be written .+\n$/,
  ],
  ['a port that is none', { PORT: 'http' }, /^PORT must be a number from 1 to 65535, not "http"\.\n$/],
])('%s is refused with one sentence', async (_what, environment, sentence) => {
  // The table is built before `beforeAll` has made `folder`, so "other" stands in for a path that
  // is filled in here. `/dev/null/data` passes unchanged, and rows without `DATA_DIR` keep the
  // default.
  const other = 'DATA_DIR' in environment ? environment.DATA_DIR.replace('other', join(folder, 'other')) : undefined;
  const { output, code } = await start({ ...environment, ...(other && { DATA_DIR: other }) });
  // A start may first report that it builds the page; without that line exactly one sentence must
  // remain.
  expect(output.replace('Building the page…\n', '')).toMatch(sentence);
  expect(code).toBe(1);
});

test('a demonstration lives in a folder of its own, also with DATA_DIR', async () => {
  // The data is in use, but only the port is in the way.
  expect((await start({}, '--demo')).output).toMatch(/^Port \d+ is used by another program/);
  expect(existsSync(join(folder, 'data', 'demo', 'keys.json'))).toBe(true);
});

test('packages that find no room are not taken for installed, though npm only warns', () => {
  const clone = join(folder, 'clone');
  for (const part of ['scripts', 'package-lock.json']) cpSync(part, join(clone, part), { recursive: true });
  const warning = 'npm warn tar TAR_ENTRY_ERROR ENOSPC: no space left on device, write';
  // Stands in for an npm that runs out of room: it leaves the lock file a finished install would
  // leave, warns, and still exits with 0.
  const npm = `mkdir -p node_modules && cp package-lock.json node_modules/.package-lock.json && echo "${warning}" >&2`;
  writeFileSync(join(clone, 'npm'), `#!/bin/sh\n${npm}`, { mode: 0o700 });
  // The clone comes first, so its `npm` is found before the real one, while `node` and the shell
  // tools are still found further on.
  const env = { ...process.env, PATH: `${clone}:${process.env.PATH}` };
  // The second start finds the `node_modules` left by the first and must still refuse.
  for (const _start of ['first', 'second']) {
    const { status, stderr } = spawnSync('node', ['scripts/start.mjs'], { cwd: clone, env, encoding: 'utf8' });
    expect([status, stderr]).toEqual([1, expect.stringMatching(/^The packages find no room .+\n$/)]);
  }
});

test('addresses that lead out of the page’s folder, or are none, give the page or an error', async () => {
  // Writes the request line by hand, because `fetch` would resolve `..` before sending.
  // `Connection: close` makes the server end the connection, which marks the answer as complete.
  const ask = (line: string) =>
    new Promise<string>((resolve) => {
      let answer = '';
      const socket = connect(port, 'localhost', () =>
        socket.write(`${line} HTTP/1.1\r\nHost: x\r\nConnection: close\r\n\r\n`),
      );
      socket.on('data', (text) => (answer += text.toString()));
      socket.on('close', () => resolve(answer));
    });
  expect(await ask('GET /../package.json')).toMatch(/^HTTP\/1.1 200 .+text\/html.+<div id="root">/s);
  expect(await ask('GET /%2e%2e/package.json')).toContain('<div id="root">');
  expect(await ask('GET //')).toMatch(/^HTTP\/1.1 400 /);
  expect(await ask('GET /version.json')).toMatch(/nosniff.+no-store.+"id":"\d{13}"/s);
  for (const kept of ['keys.json', 'postgres']) {
    // Masks the permissions of group and others: 0o600 gives 0, while 0o644 would give 0o044.
    expect(statSync(join(folder, 'data', kept)).mode & 0o077, kept).toBe(0);
  }
});

test('a few requests at once on one connection are answered, thousands end that connection and nothing else', async () => {
  const answersTo = (count: number) =>
    new Promise<number>((resolve) => {
      let answers = 0;
      const socket = connect(port, 'localhost', () =>
        socket.write('GET /events HTTP/1.1\r\nHost: x\r\n\r\n'.repeat(count)),
      );
      socket.on('data', (text) => {
        // Splitting gives one part more than there are status lines: two answers in a chunk make
        // three parts.
        answers += text.toString().split('HTTP/1.1 200').length - 1;
        if (answers === count) socket.end();
      });
      // A connection cut by the server may raise `error`, which would be thrown without a handler;
      // `close` follows either way.
      socket.on('error', () => {}).on('close', () => resolve(answers));
    });
  const output: string[] = [];
  server.process.stderr!.on('data', (text: Buffer) => output.push(text.toString()));
  expect(await answersTo(20)).toBe(20);
  expect(await answersTo(2000)).toBe(0);
  // A new connection is served as before, and the empty `output` shows that the server wrote
  // nothing to stderr.
  expect(await answersTo(1)).toBe(1);
  expect(output).toEqual([]);
});

// Neither the count nor the size decides alone: 1500 pieces pass with 200 bytes each but not with
// one, and 900 pieces of one byte pass.
test.each([
  { pieces: 1500, bytes: 1, answer: '', because: 'each takes far more memory than it holds' },
  { pieces: 900, bytes: 1, answer: 'HTTP/1.1 202', because: 'so few are in nobody’s way' },
  { pieces: 1500, bytes: 200, answer: 'HTTP/1.1 202', because: 'a phone may send whatever it has just written' },
])('a body in $pieces pieces of $bytes bytes gets "$answer": $because', async ({ pieces, bytes, answer }) => {
  const socket = connect(port, 'localhost', () => {
    socket.write('POST /broadcast HTTP/1.1\r\nHost: x\r\nTransfer-Encoding: chunked\r\n\r\n');
    // Each chunk states its length in hexadecimal, so 200 bytes are announced as `c8`.
    socket.write(`${bytes.toString(16)}\r\n${' '.repeat(bytes)}\r\n`.repeat(pieces));
    socket.write('0\r\n\r\n');
  });
  let answered = '';
  socket
    .on('error', () => {})
    .on('data', (text) => {
      answered += text.toString();
      socket.end();
    });
  await new Promise((resolve) => socket.on('close', resolve));
  // Twelve characters are just `HTTP/1.1 202`; a connection closed without an answer leaves the
  // empty string.
  expect(answered.slice(0, 12)).toBe(answer);
});

test('who goes on sending tiny pieces after a refusal loses the connection', async () => {
  const socket = connect(port, 'localhost', () => {
    socket.write('POST /lan-info HTTP/1.1\r\nHost: x\r\nTransfer-Encoding: chunked\r\n\r\n');
  });
  // The body is never finished and this end never closes, so the test can pass only if the
  // connection is closed from the other side.
  socket.on('error', () => {}).once('data', () => socket.write('1\r\nx\r\n'.repeat(1500)));
  await new Promise((resolve) => socket.on('close', resolve));
  expect(socket.bytesRead).toBeGreaterThan(0);
});

test('a password lost for good is replaced at the laptop itself', async () => {
  // The running server holds the data folder, and a second start on it would be refused.
  await end('SIGINT');
  server = await start({}, '--new-password', 'admin');
  expect(server.output).toMatch(/Sign in as "admin" with the password ".+"/);
  await end('SIGINT');
  server = await start();
  expect(server.output).not.toContain('Sign in as');
});

// Without the extra `--`, npm takes the option as its own setting and passes it on as an
// `npm_config_` variable, leaving only `admin` as an argument.
test.each<{ asked: string; environment?: Record<string, string>; options: string[]; right: RegExp }>([
  { asked: 'npm start --demo', environment: { npm_config_demo: 'true' }, options: [], right: /npm start -- --demo$/m },
  {
    asked: 'npm start --new-password admin',
    environment: { npm_config_new_password: 'true' },
    options: ['admin'],
    right: /npm start -- --new-password </,
  },
  { asked: 'npm start -- --demoo', options: ['--demoo'], right: /"--demoo", only npm start -- --demo and / },
  { asked: 'npm start -- --new-password', options: ['--new-password'], right: /npm start -- --new-password </ },
])('$asked says what to write, and makes nothing', async ({ environment, options, right }) => {
  const untouched = join(folder, 'untouched');
  const { output, code } = await start({ ...environment, DATA_DIR: untouched }, ...options);
  expect(output).toMatch(right);
  expect(output.trim().split('\n')).toHaveLength(1);
  // The folder must not exist afterwards: the refusal comes before any data is made.
  expect([code, existsSync(untouched)]).toEqual([1, false]);
});

test('Ctrl-C closes the database and ends without an error', async () => {
  expect(await end('SIGINT')).toBe(0);
});

test('data of a newer version ends the start with what to do', async () => {
  // Opens the data directly, which needs the server stopped by the test before, and closes it
  // again so that `start` can have it.
  const database = await openDatabase({ folder: join(folder, 'data', 'postgres') });
  await database.exec(`insert into app.schema_files values ('migrations/9999_later.sql', '')`);
  await database.close();
  expect(await start()).toMatchObject({ output: `${NEWER_DATA}\n`, code: 1 });
});

test('a damaged database ends the start with the reason', async () => {
  // PostgreSQL cannot start without a valid control file. This stays last, as no later start could
  // use the folder.
  writeFileSync(join(folder, 'data', 'postgres', 'global', 'pg_control'), 'damaged');
  const { output, code } = await start();
  expect(output).toMatch(/^The database could not start:$/m);
  expect(code).toBe(1);
});
