/*
 * Reads a list of releases line by line, drops what is not a valid full package of the given name,
 * and returns the newest by semver order.
 */
import { compare, valid } from 'semver';

export interface FullPackage {
  sha1: string;
  fileName: string;
  size: number;
  version: string;
}

const LARGEST_PACKAGE = 2 ** 32;
const ENTRY = /^([0-9a-f]{40})\s+(\S+)\s+(\d+)$/i;

/** The newest whole package that a `RELEASES` file lists under a name. */
export function parseReleasesFile(text: string, packageName: string): FullPackage | undefined {
  const versionOf = (fileName: string) => {
    if (!fileName.startsWith(`${packageName}-`)) return undefined;
    const rest = fileName.slice(packageName.length + 1);
    // For App, 'App-Beta-1.3.0-full.nupkg' leaves 'Beta-1.3.0-full.nupkg', which does not begin
    // with a number and is refused.
    const version = /^(\d+\.\d+\.\d+(?:-[\dA-Za-z.-]+)?)-full\.nupkg$/.exec(rest)?.[1];
    return version !== undefined && valid(version) ? version : undefined;
  };
  return text
    .replace(/^\uFEFF/, '')
    .split('\n')
    .flatMap((line): FullPackage[] => {
      // A line that does not match leaves an empty name and no digits; it then has no version and
      // is dropped below.
      const [, sha1 = '', fileName = '', digits] = ENTRY.exec(line.trim()) ?? [];
      const version = versionOf(fileName);
      const size = Number(digits);
      return version && size > 0 && size <= LARGEST_PACKAGE ? [{ sha1, fileName, size, version }] : [];
    })
    .toSorted((one, other) => compare(other.version, one.version))[0];
}
