import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';

/** Compiled into the page and named by "/version.json": that is how an open page learns of a newer build. */
const buildId = (process.env.VITE_BUILD_ID ??= String(Date.now()));

function versionFile(): Plugin {
  const source = JSON.stringify({ id: buildId });
  return {
    name: 'version-file',
    // After all others: it tells the next start that the page is complete.
    writeBundle({ dir }) {
      writeFileSync(join(dir!, 'version.json'), source);
    },
    configureServer(server) {
      server.middlewares.use('/version.json', (_request, reply) => {
        reply.setHeader('content-type', 'application/json').end(source);
      });
    },
  };
}

/** Components bring their own sheets as text: built, they leave out what is only for their readers. */
function shortSheets(): Plugin {
  return {
    name: 'short-sheets',
    apply: 'build',
    transform(code) {
      const short = (css: string) => css.replace(/\/\*.*?\*\//gs, '').replace(/\s+/g, ' ');
      return code.includes('const SHEET = `') ? code.replace(/const SHEET = `[^`]*`/g, short) : null;
    },
  };
}

/**
 * The page asks for its first face together with React, which would name it only once it has been read. Safari before 17
 * knows no "modulepreload".
 */
function earlyFace(): Plugin {
  return {
    name: 'early-face',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {}, chunk: entry }) {
        const filesOf = (face: string) => {
          const files = new Set([Object.values(bundle).find(({ name }) => name === face)!.fileName]);
          // The set grows while it is walked.
          for (const file of files) {
            const chunk = bundle[file]!;
            if (chunk.type === 'chunk') for (const imported of chunk.imports) files.add(imported);
          }
          files.delete(entry!.fileName);
          return Array.from(files, (file) => file.replace(/^assets\/|\.js$/g, '')).join(' ');
        };
        // Safari keeps a preload that broke off, and hands it to every later page of the tab until the file is fetched.
        const ask = `<script>
addEventListener("error", ({target: {href}}) => href && fetch(href).catch(() => {}), true)
for (const file of (/[?&]judge/.test(location) ? "${filesOf('JudgeRoute')}" : "${filesOf('AppRoot')}").split(" "))
document.head.append(Object.assign(document.createElement("link"), {rel: "preload", as: "script", crossOrigin: "", href: "/assets/" + file + ".js"}))
</script>`;
        // Behind the style sheet, a script would wait for it.
        return html.replace('<title>', (title) => ask + title);
      },
    },
  };
}

/** Service workers keep their names at the root of the site, so that installed ones find their updates. */
const WORKERS = ['app-sw', 'sw'];

export default defineConfig({
  plugins: [react(), shortSheets(), earlyFace(), versionFile()],
  build: {
    target: 'es2022',
    sourcemap: false,
    // Safari before 17 loads its modules without it, too.
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: { index: 'index.html', 'app-sw': 'src/workers/appSw.ts', sw: 'src/workers/sw.ts' },
      output: {
        entryFileNames: ({ name }) => (WORKERS.includes(name) ? `${name}.js` : 'assets/[name]-[hash].js'),
      },
    },
  },
  test: {
    // The whole name of a test tells what went wrong.
    chaiConfig: { truncateThreshold: 0 },
    // Where everything runs side by side, a step may take many times as long: these limits only end what hangs.
    expect: { poll: { timeout: 60_000 } },
    testTimeout: 120_000,
    hookTimeout: 300_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          environment: 'node',
          include: ['src/**/*.test.ts', 'tests/converge/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'dom',
          environment: 'happy-dom',
          include: ['src/**/*.test.tsx'],
          setupFiles: ['./tests/kit/domSetup.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'server',
          environment: 'node',
          include: ['services/**/*.test.ts', 'tests/server/**/*.test.ts'],
          setupFiles: ['./tests/kit/juneDate.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          include: ['tests/browser/**/*.test.ts'],
          // Some play a whole day, in steps that have limits of their own.
          testTimeout: 900_000,
        },
      },
    ],
  },
});
