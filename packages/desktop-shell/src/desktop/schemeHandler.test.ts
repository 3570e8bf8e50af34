import { expect, test } from 'vitest';
import { desktopEntry } from './schemeHandler';

test('a desktop entry quotes what needs it, so that any path survives', () => {
  const command = ['/opt/My "best" $app/100%', '--flag', 'back\\slash'];
  const application = { id: 'program', name: 'Program', version: '1', command };
  const lines = desktopEntry(application, 'my-scheme', 'app.localhost').split('\n');
  expect(lines).toContain('Exec="/opt/My \\\\"best\\\\" \\\\$app/100%%" --flag "back\\\\\\\\slash" %u');
  expect(lines).toContain('MimeType=x-scheme-handler/my-scheme;');
});
