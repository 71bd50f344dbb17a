const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/** For a name beside a score: an Arabic or Hebrew one would turn it round, and "3–1" read "1–3". */
export const isolateName = (name: string) => (RIGHT_TO_LEFT.test(name) ? `\u2068${name}\u2069` : name);
