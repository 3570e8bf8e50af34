import { coerce } from 'semver';
import { GitExecError } from './errors';

/** The three numbers of git's version: "git version 2.39.5 (Apple Git-154)" gives "2.39.5". */
export function parseGitVersion(output: string): string {
  const printed = /git version (\d+(?:\.\d+)*)/.exec(output)?.[1];
  const version = coerce(printed)?.version;
  if (!version) throw new GitExecError(`Could not parse the git version from the output: ${output}`, output, '');
  return version;
}
