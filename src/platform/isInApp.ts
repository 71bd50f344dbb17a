/** The Android app's web view adds this word to its user agent. */
export const isInApp = typeof navigator !== 'undefined' && navigator.userAgent.includes('KorvantaApp');
