/** One line that `npm run bench` prints; the aim says in words what the value should stay under. */
export type BenchRow = { name: string; value: number; unit: string; aim?: string };
