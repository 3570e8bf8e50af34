import { homedir } from 'node:os';
import { expect, it } from 'vitest';
import { redactHomePaths, redactSecrets } from './redactSecrets';
import { scrubCrashEvent } from './scrub';
import { isSecretKeyName } from './secretNames';

it.each([
  [['apiKey', 'api_key', 'X-Api-Key', 'password_value', 'accessToken', 'cookies', 'sessionid', 'dbPassword'], true],
  [['key', 'publicKey', 'author', 'session_id', 'cacheKey', 'keyboard'], false],
])('%j hold secrets: %s', (names, isSecret) => {
  expect(names.filter((name) => isSecretKeyName(name) !== isSecret)).toEqual([]);
});

it('a count of tokens is no secret', () => {
  const values = [12, '12', 'abc'];
  expect(values.map((value) => isSecretKeyName('inputTokens', value))).toEqual([false, false, true]);
});

const long = 'a1B2'.repeat(10);

it.each([
  ['Authorization: Bearer abc', 'Authorization: Bearer [Filtered]'],
  ['authorization:', 'authorization:'],
  [`curl -H "x: y" -u Basic ${long}==`, 'curl -H "x: y" -u Basic [Filtered]'],
  ['git clone https://me:pw@host/a.git', 'git clone https://[Filtered]@host/a.git'],
  ['https://host/a?to=b@c', 'https://host/a?to=b@c'],
  ['file:///home@x', 'file:///home@x'],
  ['root:secret@tcp(db:3306)/app', 'root:[Filtered]@tcp(db:3306)/app'],
  ['{"password":"a\\"b","port":1}', '{"password":"[Filtered]","port":1}'],
  ["{b'password': b'hunter2', b'port': 1}", "{b'password': b'[Filtered]', b'port': 1}"],
  ['"{\\"password\\":\\"hunter2\\"}"', '"{\\"password\\":\\"[Filtered]\\"}"'],
  ['run --token abc --tokens 4096 --api-key=xyz', 'run --token [Filtered] --tokens 4096 --api-key=[Filtered]'],
  ['/cb?code=123&page=2', '/cb?code=[Filtered]&page=2'],
  ['%3Fcode%3D123%26page%3D2', '%3Fcode%3D[Filtered]%26page%3D2'],
  ['password=hunter2 in a', 'password=[Filtered] in a'],
  ['password: two words\nport: 1', 'password: [Filtered]\nport: 1'],
  [`ghp_${long} and gsk_${long}`, '[Filtered] and [Filtered]'],
  [`token eyJhbGci.${long}.sig end`, 'token [Filtered] end'],
  ['-----BEGIN RSA PRIVATE KEY-----\nMIIE\n-----END RSA PRIVATE KEY----- x', '[Filtered] x'],
  [`https://hooks.slack.com/services/T0/${long}`, 'https://hooks.slack.com/[Filtered]'],
])('%s becomes %s', (text, redacted) => {
  expect(redactSecrets(text)).toBe(redacted);
});

it('cuts a long text before a token, and closes a secret that is cut', () => {
  expect(redactSecrets(`words ${long}`, 20)).toBe('words [Truncated]');
  expect(redactSecrets(`password="two words and more ${long}`, 20)).toBe('password="[Filtered][Truncated]');
});

it('looks at no part of a long word twice, also where the text is cut behind it', () => {
  const word = 'word'.repeat(250_000);
  // Else this takes minutes.
  expect(redactSecrets(`${word} and more`, word.length + 4)).toBe(`${word} [Truncated]`);
});

it('names nobody in paths', () => {
  expect(redactHomePaths('/home/ada/notes, /home/bob/x, C:\\Users\\bob\\y', '/home/ada')).toBe(
    '<home>/notes, /home/<redacted>/x, C:\\Users\\<redacted>\\y',
  );
});

it('sends a report without who it comes from, and nothing that lies too deep to be looked at', () => {
  let deep: Record<string, unknown> = { text: 'password=x' };
  for (let level = 0; level < 12; level++) deep = { deep };
  const event = scrubCrashEvent({
    server_name: 'adas-laptop',
    user: { id: '1', email: 'ada@example.com' },
    breadcrumbs: [{ category: 'console', message: 'typed' }],
    exception: { values: [{ value: `in ${homedir()}/x`, stacktrace: { frames: [{ vars: { a: 1 } }] } }] },
    extra: { apiKey: 'k', deep },
  });
  const text = JSON.stringify(event);
  expect(event).toMatchObject({ user: { id: '1' }, breadcrumbs: [], extra: { apiKey: '[Filtered]' } });
  expect(event.exception?.values?.[0]?.value).toBe('in <home>/x');
  expect(text).not.toMatch(/adas-laptop|example\.com|password|vars/);
});
