const SYMBOLS = '0123456789abcdefghijklmnopqrstuvwxyz';

/** A password to hand over: "kvt-" and six symbols, each as likely as any other. */
export function newResetPassword(): string {
  let password = 'kvt-';
  while (password.length < 10) {
    const [byte] = crypto.getRandomValues(new Uint8Array(1));
    // 252 is the last multiple of 36: what lies above would favour the first symbols.
    if (byte! < 252) password += SYMBOLS[byte! % 36];
  }
  return password;
}
