import { networkInterfaces } from 'node:os';

/** Where phones and other laptops of the hall find this one. */
export function wifiAddresses(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
}
