/** One guarded action at a time: the second finds the lock held and says so. */
export function createActionLock() {
  let held = false;
  return {
    isHeld: () => held,
    async hold<T>(action: () => Promise<T>): Promise<T> {
      held = true;
      try {
        return await action();
      } finally {
        held = false;
      }
    },
  };
}

export type ActionLock = ReturnType<typeof createActionLock>;
