import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

test.runIf(process.platform === 'linux')('a program that npm starts inherits the variables of the person', () => {
  const folder = mkdtempSync(join(tmpdir(), 'npm-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const module = new URL('npm.mjs', import.meta.url).href;
  writeFileSync(
    join(folder, 'start.mjs'),
    `import { restoreEnvironment } from '${module}';\nrestoreEnvironment();\nconsole.log(JSON.stringify(process.env));`,
  );
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ scripts: { start: 'node start.mjs; true' } }));
  const { PATH = '', HOME = folder } = process.env;
  const own = { PATH, HOME, COLOR: 'a=b\nc', VISUAL: 'emacs', npm_config_registry: 'https://r.example' };
  const output = execFileSync('npm', ['run', '--silent', 'start'], { cwd: folder, env: own, encoding: 'utf8' });
  expect(JSON.parse(output)).toEqual(own);
});
