/** The document leaves a field without a value out, also where it isn't turned into JSON at once. */
export function withoutAbsent<Fields extends object>(fields: Fields): Fields {
  for (const key of Object.keys(fields) as (keyof Fields)[]) if (fields[key] === undefined) delete fields[key];
  return fields;
}
