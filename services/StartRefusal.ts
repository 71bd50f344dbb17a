/** Why the server cannot start: one sentence for the person at the keyboard, who needs no stack trace. */
export class StartRefusal extends Error {}
