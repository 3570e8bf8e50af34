/*
 * Holds the version order against rattler's for every ordered pair from a list of awkward
 * versions, each also paired with itself.
 */
import { Version } from '@conda-org/rattler';
import { expect, test } from 'vitest';
import { compareCondaVersions } from './compareCondaVersions';

const versions = (
  '1 1.0 1.0.1 1.0a 1.0A 1.0dev 1.0.dev1 1.0b2 1.0rc1 1.0post 1.0post1 1.0.post1 1!0.5 2.0 2.0.a 1.0+1 1.0+a 1.0+a.2 ' +
  '1_0 1.0-1 1.0_ 1.0.999 1.10 1.9 1.0.0.a 2024a 2024.1 9e 1.1a1 1.1a.1 0.4.1rc 1.1dev1 1.0zz 1.2.3a 1.2.3.a'
).split(' ');

test("versions are in the order of conda's own solver", () => {
  // Only the sign is compared, since a difference can be large: `1.0.999` against `1.0.1` gives
  // 998.
  const wrong = versions.flatMap((a) =>
    versions
      .filter((b) => Math.sign(compareCondaVersions(a, b)) !== new Version(a).compare(new Version(b)))
      .map((b) => `${a} and ${b}`),
  );
  expect(wrong).toEqual([]);
});
