/*
 * Runs the system dialog against a shell script named zenity that is put first on the PATH. This
 * shows how repeated questions and foreign languages end without a real dialog on a screen.
 */
import { access, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openWithSystem } from './systemFileDialog';

test('a dialog that is asked for twice is open once, and answers once', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'file-dialog-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const shown = join(folder, 'shown');
  // The first one stays open until it is ended.
  const program = `#!/bin/sh\n[ -e ${shown} ] && exec echo /chosen\ntouch ${shown}\nexec sleep 60\n`;
  await writeFile(join(folder, 'zenity'), program, { mode: 0o755 });
  // The old PATH stays behind the folder, since the script itself needs programs such as touch and
  // sleep.
  vi.stubEnv('PATH', [folder, process.env['PATH']].join(delimiter));
  onTestFinished(() => void vi.unstubAllEnvs());

  const first = openWithSystem({ directory: true });
  // The second question has to wait for this file: before it exists, the second script would sleep
  // as well.
  await vi.waitFor(() => access(shown));
  expect(await openWithSystem({ directory: true })).toEqual(['/chosen']);
  // The first dialog was killed by the second question, which counts as cancelled and not as an
  // error.
  expect(await first).toEqual([]);
});

test.each([
  { language: 'none', LANG: '' },
  { language: 'one that is not installed', LANG: 'xx_XX.UTF-8' },
])('a chosen folder keeps its letters where the language is $language', async ({ LANG }) => {
  const folder = await mkdtemp(join(tmpdir(), 'file-dialog-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // As a real one, it knows the letters of its charset.
  const program = '#!/bin/sh\necho /Größe | iconv -f UTF-8 -t "$(locale charmap 2>/dev/null)//TRANSLIT"\n';
  await writeFile(join(folder, 'zenity'), program, { mode: 0o755 });
  vi.stubEnv('PATH', [folder, process.env['PATH']].join(delimiter));
  // LC_ALL and LC_CTYPE take precedence over LANG, so values from the surrounding environment
  // would hide the case under test.
  for (const [name, value] of Object.entries({ LANG, LC_ALL: '', LC_CTYPE: '' })) vi.stubEnv(name, value);
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(await openWithSystem({ directory: true })).toEqual(['/Größe']);
});
