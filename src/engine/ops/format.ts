import { compareTexts } from '../../shared/compareTexts';
import { isRecord } from '../../shared/isRecord';

/*
 * A small language for the formats of payloads. Opening an event checks thousands of ops while the organizer waits, so a
 * record that needs no change, such as a judge's tap, is answered with itself: the copies alone would take most of the
 * time.
 */

/** The answer for a value that doesn't have the format. */
export const BAD = Symbol('bad value');

/** `In` is what may be written: fields with a default may be left out there. */
export type Format<Out, In = Out> = ((value: unknown) => Out | typeof BAD) & { takes?: (value: In) => void };
type AnyShape = Record<string, Format<unknown, never>>;

export type OutOf<F> = F extends (value: unknown) => infer Out ? Exclude<Out, typeof BAD> : never;
export type InOf<F> = F extends { takes?: (value: infer In) => void } ? In : never;

/** A field that may be undefined may also be absent. */
type OptionalKeys<Fields> = { [K in keyof Fields]: undefined extends Fields[K] ? K : never }[keyof Fields];
type WithOptional<Fields> = Omit<Fields, OptionalKeys<Fields>> & Partial<Pick<Fields, OptionalKeys<Fields>>>;
type Plain<T> = { [K in keyof T]: T[K] };
type FieldsOut<Shape> = Plain<WithOptional<{ [K in keyof Shape]: OutOf<Shape[K]> }>>;
type FieldsIn<Shape> = Plain<WithOptional<{ [K in keyof Shape]: InOf<Shape[K]> }>>;

export function text(min = 0, max = Infinity): Format<string> {
  return (value) => (typeof value === 'string' && value.length >= min && value.length <= max ? value : BAD);
}

export function whole(min = -Infinity, max = Infinity): Format<number> {
  return (value) =>
    Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max ? (value as number) : BAD;
}

export const anyNumber: Format<number> = (value) => (Number.isFinite(value) ? (value as number) : BAD);

export function oneOf<const Value>(...values: readonly Value[]): Format<Value> {
  return (value) => (values.includes(value as Value) ? (value as Value) : BAD);
}

export function optional<Out, In>(format: Format<Out, In>): Format<Out | undefined, In | undefined> {
  return (value) => (value === undefined ? undefined : format(value));
}

export function nullable<Out, In>(format: Format<Out, In>): Format<Out | null, In | null> {
  return (value) => (value === null ? null : format(value));
}

/** Absent, null or a value: a patch uses null to take something away. */
export function maybe<Out, In>(format: Format<Out, In>): Format<Out | null | undefined, In | null | undefined> {
  return (value) => (value === undefined || value === null ? value : format(value));
}

export function withDefault<Out, In>(format: Format<Out, In>, missing: Out): Format<Out, In | undefined> {
  return (value) => (value === undefined ? missing : format(value));
}

export function either<A, AIn, B, BIn>(first: Format<A, AIn>, second: Format<B, BIn>): Format<A | B, AIn | BIn> {
  return (value) => {
    const checked = first(value);
    return checked === BAD ? second(value) : checked;
  };
}

export function suchThat<Out, In>(format: Format<Out, In>, holds: (value: Out) => boolean): Format<Out, In> {
  return (value) => {
    const checked = format(value);
    return checked !== BAD && holds(checked) ? checked : BAD;
  };
}

export function listOf<Out, In>(item: Format<Out, In>, max = Infinity): Format<Out[], In[]> {
  return (value) => {
    if (!Array.isArray(value) || value.length > max) return BAD;
    const checked = value.map((one) => item(one));
    return checked.includes(BAD) ? BAD : (checked as Out[]);
  };
}

/** Keys in one order, whatever the backend made of it, so that all desks write the event alike. */
export function mapOf<Out, In>(
  item: Format<Out, In>,
  maxKey = Infinity,
): Format<Record<string, Out>, Record<string, In>> {
  return (value) => {
    if (!isRecord(value)) return BAD;
    const checked = Object.keys(value)
      .sort(compareTexts)
      .map((key) => [key, item(value[key])] as const);
    if (checked.some(([key, one]) => key.length > maxKey || one === BAD)) return BAD;
    return Object.fromEntries(checked) as Record<string, Out>;
  };
}

/** Drops what it doesn't name. The fields come in the order given here. */
export function fields<Shape extends AnyShape>(shape: Shape): Format<FieldsOut<Shape>, FieldsIn<Shape>> {
  return recordOf(shape, false);
}

/** Refuses what it doesn't name. */
export function strictFields<Shape extends AnyShape>(shape: Shape): Format<FieldsOut<Shape>, FieldsIn<Shape>> {
  return recordOf(shape, true);
}

function recordOf<Shape extends AnyShape>(shape: Shape, strict: boolean): Format<FieldsOut<Shape>, FieldsIn<Shape>> {
  const names = Object.keys(shape);
  const formats = Object.values(shape);
  const places = new Map(names.map((name, place) => [name, place]));
  return (value) => {
    if (!isRecord(value)) return BAD;
    let copy: Record<string, unknown> | null = null;
    let last = -1;
    for (const name in value) {
      const place = places.get(name) ?? -1;
      if (place < 0 && strict) return BAD;
      if (place <= last || value[name] === undefined) copy = {};
      last = place;
    }
    for (let place = 0; place < names.length; place++) {
      const name = names[place]!;
      const checked = formats[place]!(value[name]);
      if (checked === BAD) return BAD;
      if (!copy && checked !== value[name]) {
        copy = {};
        for (const before of names.slice(0, place)) if (value[before] !== undefined) copy[before] = value[before];
      }
      if (copy && checked !== undefined) copy[name] = checked;
    }
    return (copy ?? value) as FieldsOut<Shape>;
  };
}
