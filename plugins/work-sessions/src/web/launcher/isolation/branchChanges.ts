/** The last change of a folder's branch. It goes on when the page is left, and the next visit waits for it, too. */
const changes = new Map<string, Promise<unknown>>();

export const noteBranchChange = (directory: string, change: Promise<unknown>): void =>
  void changes.set(directory, change);

/** Whoever comes anew does not mean the branch that could not be checked out. */
export function forgetRefusedBranches(): void {
  for (const [directory, change] of changes) {
    changes.set(
      directory,
      change.catch(() => {}),
    );
  }
}

/** Fails once when the branch could not be checked out: the person may then want the one that is. */
export async function whenBranchChanged(directory: string): Promise<void> {
  const change = changes.get(directory);
  try {
    await change;
  } catch {
    // Why, they have read when it happened. It may be mended since.
    throw new Error('The branch you chose is not checked out. Send the prompt again to work on the one that is.');
  } finally {
    if (changes.get(directory) === change) changes.delete(directory);
  }
}
