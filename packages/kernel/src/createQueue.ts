/** Runs tasks one after the other, each when the one before has settled. */
export function createQueue(): <Result>(task: () => Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    // Whoever asked hears of a failure; the next task runs all the same.
    last = result.catch(() => {});
    return result;
  };
}
