let shown: readonly string[] | undefined;
let orderWithoutList = (): readonly string[] => [];

/** The live sessions as the list shows them, for the commands that go from one to the next. */
export const visibleSessionOrder = {
  get: (): readonly string[] => shown ?? orderWithoutList(),
  /** Undefined once no list is shown, as in a narrow window. */
  set(next: readonly string[] | undefined): void {
    shown = next;
  },
  /** Begins without a list, and with what holds until there is one. */
  begin(withoutList: () => readonly string[]): void {
    shown = undefined;
    orderWithoutList = withoutList;
  },
};
