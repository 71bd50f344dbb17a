import type { WebSocket } from 'ws';

const HEARTBEAT_MS = 20_000;

/** A phone that left the Wi-Fi says no goodbye; browsers answer these pings by themselves, in hidden pages too. */
export function endWhenGone(socket: WebSocket) {
  let answered = true;
  const heartbeat = setInterval(() => {
    if (!answered) return socket.terminate();
    answered = false;
    socket.ping();
  }, HEARTBEAT_MS);
  socket.on('pong', () => (answered = true));
  socket.on('error', () => socket.terminate());
  socket.on('close', () => clearInterval(heartbeat));
}
