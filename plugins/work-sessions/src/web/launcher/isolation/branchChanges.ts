/** Changes of a folder's branch that go on or were refused. They go on when the page is left, and the next visit waits, too. */
const changes = new Map<string, Promise<unknown>>();

function forget(directory: string, change: Promise<unknown>): void {
  if (changes.get(directory) === change) changes.delete(directory);
}

export function noteBranchChange(directory: string, change: Promise<unknown>): void {
  changes.set(directory, change);
  change.then(
    () => forget(directory, change),
    () => {},
  );
}

/** Whoever comes anew does not mean the branch that could not be checked out. */
export function forgetRefusedBranches(): void {
  for (const [directory, change] of changes) {
    noteBranchChange(
      directory,
      change.catch(() => {}),
    );
  }
}

/**
 * What a prompt for the folder has to wait for, if anything. It fails once when the branch could not be checked out: the person
 * may then want the one that is.
 */
export function branchChangeIn(directory: string): Promise<unknown> | undefined {
  const change = changes.get(directory);
  return change?.catch(() => {
    forget(directory, change);
    // Why, they have read when it happened. It may be mended since.
    throw new Error('The branch you chose is not checked out. Send the prompt again to work on the one that is.');
  });
}
