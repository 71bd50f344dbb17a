import { bridge, hasPlugin } from './nativeBridge';

export type NativeHttpRequest = {
  url: string;
  method: string;
  /** A JSON value; absent and null send none. */
  body?: unknown;
  connectTimeoutMs: number;
  readTimeoutMs: number;
};
export type NativeHttpReply = { status: number; data: unknown };
export type SendNativeHttp = (request: NativeHttpRequest) => Promise<NativeHttpReply>;

let registered: SendNativeHttp | null = null;

export function setNativeHttpRequest(send: SendNativeHttp): void {
  registered = send;
}

/** Reaches the laptop's hub over plain http, which an https page may not do itself; an http page needs no such help. */
export function getNativeHttpRequest(): SendNativeHttp | null {
  return typeof location !== 'undefined' && location.protocol === 'https:' ? registered : null;
}

export function installNativeHttp(): void {
  if (!hasPlugin('CapacitorHttp')) return;
  setNativeHttpRequest(async ({ url, method, body, connectTimeoutMs, readTimeoutMs }) => {
    const { status, data } = await bridge.http.request({
      url,
      method,
      ...(body != null && { headers: { 'Content-Type': 'application/json' }, data: body }),
      connectTimeout: connectTimeoutMs,
      readTimeout: readTimeoutMs,
      responseType: 'json',
    });
    return { status, data };
  });
}
