import { BAD, type Format, type OutOf } from '../../engine/ops/format';

/* Formats for what phones and other laptops send: nothing they leave out or get wrong may stop the rest. */

/** A field that isn't as it should be reads as absent, so that the sender can still be answered. */
export function readable<Out>(format: Format<Out, never>): Format<Out | undefined> {
  return (value) => {
    const checked = format(value);
    return checked === BAD ? undefined : checked;
  };
}

export function orElse<Out>(format: Format<Out, never>, missing: Out): Format<Out> {
  return (value) => {
    const checked = format(value);
    return checked === BAD ? missing : checked;
  };
}

/** The entries that have the format; what isn't a list is an empty one. */
export function goodOnes<Out>(format: Format<Out, never>, max: number): Format<Out[]> {
  return (value) => {
    if (!Array.isArray(value)) return [];
    return value.slice(0, max).flatMap((one) => {
      const checked = format(one);
      return checked === BAD ? [] : [checked];
    });
  };
}

/** Null when the value hasn't the format. */
export function readAs<F extends Format<unknown, never>>(format: F, value: unknown): OutOf<F> | null {
  const checked = format(value);
  return checked === BAD ? null : (checked as OutOf<F>);
}
