let order: readonly string[] = [];

/** The live sessions as the list shows them, for the commands that go from one to the next. */
export const visibleSessionOrder = {
  get: (): readonly string[] => order,
  set(next: readonly string[]): void {
    order = next;
  },
};
