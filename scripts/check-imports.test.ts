/*
 * Lays out small made-up workspaces in a temporary folder and runs checkImports on them. A table
 * pairs layouts that must be refused with a part of the expected sentence, and a last test holds
 * imports that must pass. The layouts are real files, because the check reads manifests and
 * sources from disk.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { checkImports } from './check-imports.mjs';

/**
 * Only the latest folder is kept for removal, so a test calls faultsOf once.
 */
let folder: string | undefined;
afterEach(() => folder && rmSync(folder, { recursive: true }));

function faultsOf(files: Record<string, string>): string[] {
  folder = mkdtempSync(join(tmpdir(), 'imports-'));
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  }
  return checkImports(folder);
}

const gitDoors = JSON.stringify({
  name: '@vorn/plugin-git',
  exports: { './contracts': './src/contracts/index.ts', './main': './src/main/entry.ts' },
});

// In the last case the files form no loop: list imports commit, and log imports row. Only the
// folders changes and history lead to each other, so just the sentence about folders is expected.
test.each([
  [
    'window code in main code',
    {
      'plugins/git/src/main/entry.ts': "import {\n  view,\n} from '../web/view';",
      'plugins/git/src/web/view.tsx': 'export const view = 1;',
    },
    'main and window code never import each other',
  ],
  [
    'a plugin in a package',
    {
      'packages/ui/src/index.ts': "import type { A } from '@vorn/plugin-git/contracts';",
      'plugins/git/package.json': gitDoors,
      'plugins/git/src/contracts/index.ts': '',
    },
    'a package never imports a plugin',
  ],
  [
    'the inside of another plugin',
    {
      'plugins/files/src/main/entry.ts': "const later = import('@vorn/plugin-git/main');",
      'plugins/git/package.json': gitDoors,
      'plugins/git/src/main/entry.ts': '',
    },
    'a plugin imports only the contracts of another',
  ],
  [
    'a stand-in in the program',
    {
      'plugins/git/src/main/entry.ts': "import { start } from '../../../../stand-ins/github/src/start';",
      'plugins/git/src/main/testing/start.ts': "import { start } from '../../../../../stand-ins/github/src/start';",
      'stand-ins/github/src/start.ts': '',
    },
    'Only tests import it.',
  ],
  [
    'a loop of three files',
    {
      'packages/ui/src/a.ts': "import './b';",
      'packages/ui/src/b.ts': "export { c } from './c';",
      'packages/ui/src/c.ts': "import { a } from './a';",
    },
    'these files import each other in a loop',
  ],
  [
    'a loop of two folders of a plugin',
    {
      'plugins/git/src/web/changes/list.ts': "import '../history/commit';",
      'plugins/git/src/web/changes/row.ts': '',
      'plugins/git/src/web/history/commit.ts': '',
      'plugins/git/src/web/history/log.ts': "import '../changes/row';",
    },
    'these folders import each other in a loop',
  ],
])('refuses %s', (_name, files, sentence) => {
  expect(faultsOf(files as unknown as Record<string, string>)).toEqual([expect.stringContaining(sentence)]);
});

// index imports b for a type alone, which adds nothing to the graph, so b importing index closes
// no loop.
test('accepts the contracts of another plugin and loops of types alone', () => {
  expect(
    faultsOf({
      'plugins/files/src/web/entry.tsx': "import { gitStatus } from '@vorn/plugin-git/contracts';",
      'plugins/git/package.json': gitDoors,
      'plugins/git/src/contracts/index.ts': "import type { B } from './b';",
      'plugins/git/src/contracts/b.ts': "import { a } from './index';",
    }),
  ).toEqual([]);
});
