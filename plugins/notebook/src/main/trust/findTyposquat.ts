import { KNOWN_PACKAGES } from './knownPackages';

/** A package whose name looks like that of a well-known one. Named as the notebook page reads it. */
export interface Typosquat {
  package: string;
  similar_to: string;
  distance: number;
}

const normalize = (name: string) => name.toLowerCase().replace(/[_.]/g, '-');

const known = KNOWN_PACKAGES.map((name) => ({ name, normalized: normalize(name) }));
const knownNames = new Set(known.map(({ normalized }) => normalized));

/** The well-known package that a spec, like `conda-forge::reqests>=2`, may have been meant to name. */
export function findTyposquat(spec: string): Typosquat | undefined {
  const name = packageName(spec);
  const normalized = normalize(name);
  if (normalized === '' || knownNames.has(normalized)) return undefined;
  const limit = normalized.length <= 3 ? 1 : normalized.length <= 6 ? 2 : 3;
  let nearest: Typosquat | undefined;
  for (const candidate of known) {
    // So much longer or shorter, no spelling mistake explains it.
    if (Math.abs(candidate.normalized.length - normalized.length) > limit) continue;
    const distance = editDistance(normalized, candidate.normalized);
    if (distance <= limit && distance < (nearest?.distance ?? Infinity)) {
      nearest = { package: name, similar_to: candidate.name, distance };
    }
  }
  return nearest;
}

export const findTyposquats = (specs: readonly string[]): Typosquat[] =>
  specs.flatMap((spec) => findTyposquat(spec) ?? []);

const packageName = (spec: string) =>
  spec
    .trim()
    .replace(/^.*::/s, '')
    .replace(/[><=!~[;@ ].*$/s, '')
    .toLowerCase();

function editDistance(one: string, other: string): number {
  let previous = Array.from({ length: other.length + 1 }, (_, index) => index);
  for (const [row, letter] of Array.from(one).entries()) {
    const current = [row + 1];
    for (const [column, otherLetter] of Array.from(other).entries()) {
      const replaced = previous[column]! + (letter === otherLetter ? 0 : 1);
      current.push(Math.min(replaced, previous[column + 1]! + 1, current[column]! + 1));
    }
    previous = current;
  }
  return previous.at(-1)!;
}
