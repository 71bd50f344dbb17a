import type { Server } from 'node:http';
import { createServer, type ViteDevServer } from 'vite';

/** The page as its source stands now, changing in the browser while it is edited. */
export function serveWithHotReload(server: Server, anonKey: string): Promise<ViteDevServer> {
  return createServer({
    server: { middlewareMode: true, ws: { server } },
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
