import type { Server } from 'node:http';
import { resolve } from 'node:path';
import { createServer, type ViteDevServer } from 'vite';

const PAGE_FOLDERS = ['index.html', 'src', 'public', 'node_modules'].map((name) => resolve(name));

/** The page as its source stands now, changing in the browser while it is edited. */
export function serveWithHotReload(server: Server, anonKey: string): Promise<ViteDevServer> {
  return createServer({
    // Beside them lie the keys and the database of this installation, and the whole Wi-Fi may ask.
    server: { middlewareMode: true, ws: { server }, fs: { allow: PAGE_FOLDERS } },
    appType: 'spa',
    plugins: [
      {
        name: 'korvanta-backend',
        transformIndexHtml: () => [
          { tag: 'meta', attrs: { name: 'korvanta-backend', content: anonKey }, injectTo: 'head-prepend' },
        ],
      },
    ],
  });
}
