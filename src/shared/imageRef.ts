/*
 * Pictures in event records are addresses. Between the laptops and phones of one hall a picture of the image service
 * travels as its bare key, so that match lists stay small and each page loads it from where it can.
 */

const MAX_LENGTH = 300;
const IMAGE_KEY = /^(?:[\w-]+\/)*[\w-]+(?:\.\w+)?$/;
const WEB_ADDRESS = /^https?:\/\/[^\s"'<>]+$/i;

/** `base`: where the image service hands out its pictures, with "/" at the end. Undefined when the value is no picture. */
export function compactImageRef(value: string | null | undefined, base: string): string | undefined {
  const address = value?.trim() ?? '';
  if (address === '' || address.length > MAX_LENGTH) return undefined;
  for (const ours of [base, '/images/']) {
    const key = address.startsWith(ours) ? address.slice(ours.length) : '';
    if (ours && IMAGE_KEY.test(key)) return key;
  }
  return WEB_ADDRESS.test(address) ? address : undefined;
}

export function imageUrl(value: unknown, base: string): string | undefined {
  if (typeof value !== 'string' || value === '' || value.length > MAX_LENGTH) return undefined;
  if (WEB_ADDRESS.test(value)) return value;
  return IMAGE_KEY.test(value) ? base + value : undefined;
}
