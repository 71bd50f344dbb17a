/** What a judge does on a page from the hall's plain Wi-Fi address, which gets no camera; null on any other. */
export const ownCameraHint = (): string | null =>
  window.isSecureContext ? null : "Scan the judge QR with this phone's own camera app: it opens here, ready to score.";
