const LONGEST = 20;

/** The short name that a tag is stored under: a to z, 0 to 9 and "_", a letter first. Empty when nothing is left. */
export function customTagSlug(label: string): string {
  const slug = label
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, LONGEST);
  return slug && !/^[a-z]/.test(slug) ? `t_${slug}`.slice(0, LONGEST) : slug;
}
