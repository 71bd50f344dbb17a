/** Callers that arrive while the request runs get that request's answer. */
export function shareRequest<T>(request: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | null = null;
  return () => (running ??= request().finally(() => (running = null)));
}
