const MAX_LENGTH = 200;

/** Names of rooms, topics and people are passed on to everybody there. */
export const isTooLong = (...names: string[]): boolean => names.some((name) => name.length > MAX_LENGTH);
