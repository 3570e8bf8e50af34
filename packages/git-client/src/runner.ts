import type { GitResult } from './errors';
import type { GitExecOptions, OutputOf } from './run';

/** Runs a git command in the client's folder, or in the one that the options name. */
export type GitRunner = <Options extends GitExecOptions>(
  args: readonly string[],
  name: string,
  options?: Options,
) => Promise<GitResult<OutputOf<Options>>>;

/** Git would read such a value as an option. */
export function refuseOption(what: string, value: string | undefined): void {
  if (value?.startsWith('-')) throw new Error(`Invalid ${what}: "${value}" must not start with "-".`);
}
