const PATIENCE_MS = 5000;

/** For answers the desk can do without: the Wi-Fi of a hall may leave a request hanging for minutes. */
export async function inTime<Answer>(
  answer: Promise<Answer>,
  otherwise: Answer,
  patienceMs = PATIENCE_MS,
): Promise<Answer> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise<Answer>((resolve) => {
    timer = setTimeout(resolve, patienceMs, otherwise);
  });
  try {
    return await Promise.race([answer, patience]);
  } catch {
    return otherwise;
  } finally {
    clearTimeout(timer);
  }
}
