/*
 * Checks the text of a desktop entry, then registers programs with the configuration and data
 * folders led to temporary ones, so that the person's own entries and list stay untouched.
 * `registerSchemeHandler` reads these variables when it is called, so they are set before. The
 * last test goes the whole way, from `xdg-open` to the arguments that arrive in the program.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, readlinkSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findOnPath } from '../../../../scripts/lib.mjs';
import { desktopEntry, registerSchemeHandler } from './schemeHandler';

test('a desktop entry quotes what needs it, so that any path survives', () => {
  const command = ['/opt/My "best" $app/100%', '--flag', 'back\\slash'];
  const application = { id: 'program', name: 'Program', version: '1', command };
  const lines = desktopEntry(application, 'my-scheme', 'app.localhost').split('\n');
  // Without this literal's own escapes: the single backslash in `back\slash` becomes two for the
  // arguments and then four for the file, a quote becomes `\\"`, and `%` becomes `%%`. `--flag` is
  // plain and stays bare.
  expect(lines).toContain('Exec="/opt/My \\\\"best\\\\" \\\\$app/100%%" --flag "back\\\\\\\\slash" %u');
  expect(lines).toContain('MimeType=x-scheme-handler/my-scheme;');
});

// The new line goes right below the heading, ahead of what is there. A list without that section
// gets one at its end. In the last row a program is already chosen, so `after` falls back to
// `before`: nothing may change.
test.each([
  [
    '[Added Associations]\ntext/plain=a.desktop\n\n[Default Applications]\ntext/html=b.desktop\n\n[Other]\n',
    '[Added Associations]\ntext/plain=a.desktop\n\n[Default Applications]\nx-scheme-handler/my-scheme=program.desktop\ntext/html=b.desktop\n\n[Other]\n',
  ],
  ['[Other]\na=b', '[Other]\na=b\n[Default Applications]\nx-scheme-handler/my-scheme=program.desktop\n'],
  [undefined, '\n[Default Applications]\nx-scheme-handler/my-scheme=program.desktop\n'],
  ['[Default Applications]\nx-scheme-handler/my-scheme=chosen.desktop', undefined],
])(
  'the list of who opens what stays where a link leads, with all that is in it: %j',
  async (before, after = before) => {
    const folder = mkdtempSync(join(tmpdir(), 'scheme-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const [list, link] = [join(folder, 'dotfiles', 'list'), join(folder, 'config', 'mimeapps.list')];
    for (const name of ['dotfiles', 'config']) mkdirSync(join(folder, name));
    if (before !== undefined) writeFileSync(list, before);
    // Where `before` is undefined the link leads to no file yet, and the registration has to make
    // one at its end.
    symlinkSync(list, link);
    vi.stubEnv('XDG_CONFIG_HOME', join(folder, 'config'));
    vi.stubEnv('XDG_DATA_HOME', join(folder, 'data'));
    onTestFinished(() => void vi.unstubAllEnvs());
    const application = { id: 'program', name: 'Program', version: '1', command: ['program'] };
    await registerSchemeHandler(application, 'my-scheme', 'app.localhost');
    // Replacing the file at the link's own path would leave a plain file there, and the list in
    // `dotfiles` as it was.
    expect(readlinkSync(link)).toBe(list);
    expect(readFileSync(list, 'utf8')).toBe(after);
  },
);

test.runIf(findOnPath('xdg-open'))(
  'outside of the large desktops a link opens the program also from a folder with a blank in its name',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'scheme-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const program = join(folder, "Ada's Projects", 'program');
    mkdirSync(dirname(program));
    // `printf` repeats its format, so each argument gets a line of its own.
    writeFileSync(program, `printf '%s\\n' "$@" > '${folder}/arguments'`);
    vi.stubEnv('XDG_CONFIG_HOME', join(folder, 'config'));
    vi.stubEnv('XDG_DATA_HOME', join(folder, 'data'));
    // It looks no further than whether there is one.
    vi.stubEnv('DISPLAY', ':none');
    onTestFinished(() => void vi.unstubAllEnvs());
    // The blanks and the apostrophe are not plain, so the entry starts a script, `program.sh`,
    // which quotes these words for the shell.
    const application = { id: 'program', name: 'Program', version: '1', command: ['/bin/sh', program, 'a b'] };
    await registerSchemeHandler(application, 'my-scheme', 'app.localhost');
    execFileSync('xdg-open', ['my-scheme://page?a=b%20c']);
    // `a b` is still one argument, and the link comes last with its `%20` not decoded.
    expect(readFileSync(join(folder, 'arguments'), 'utf8')).toBe('a b\nmy-scheme://page?a=b%20c\n');
  },
);
