/*
 * Runs the mirror against a local HTTPS update server with one package in a temporary folder, and
 * checks which files it leaves and which requests it makes. A helper builds server, mirror and
 * folder anew for a test and removes them afterwards. By setting the server's trouble field a test
 * makes it break off, fall silent, ignore ranges or refuse, and by passing another RELEASES line
 * it makes the announced size or digest disagree with the content.
 */
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startUpdateFeed } from '@vorn/stand-in-updates';
import { Agent, fetch as undiciFetch } from 'undici';
import { expect, it, onTestFinished, vi } from 'vitest';
import { SquirrelFeedMirror } from './SquirrelFeedMirror';

const NAME = 'App-1.2.0-full.nupkg';
const content = Buffer.alloc(6_000_000, 'update');

/**
 * The digest is that of the real content even when another size is given, so a wrong size is the
 * one thing amiss in such an entry.
 */
const entryOf = (size = content.length) => `${createHash('sha1').update(content).digest('hex')} ${NAME} ${size}`;

/** A server with version 1.2.0, and a mirror of it. */
async function startMirror({ releases = entryOf(), stallLimit = 5000 } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'mirror-'));
  writeFileSync(join(folder, 'RELEASES'), releases);
  writeFileSync(join(folder, NAME), content);
  const server = await startUpdateFeed({ folder });
  const dispatcher = new Agent({ connect: { ca: server.certificate } });
  // The connections are ended before the server closes, and the folder goes last because the
  // server was given it to serve.
  onTestFinished(async () => {
    await dispatcher.destroy();
    server.close();
    rmSync(folder, { recursive: true });
  });
  const mirror = new SquirrelFeedMirror({
    directory: join(folder, 'mirror'),
    packageName: 'App',
    stallLimit,
    fetch: ((url: string, init: object) => undiciFetch(url, { ...init, dispatcher })) as unknown as typeof fetch,
  });
  const onDownloadStart = vi.fn();
  const prepare = (currentVersion = '1.1.0', signal = new AbortController().signal) =>
    mirror.prepare({ feedUrl: server.url, currentVersion, signal, onDownloadStart });
  const packages = () => server.requests.filter((request) => request.startsWith(`/${NAME}`));
  const files = () => readdirSync(mirror.directory).toSorted();
  return { server, mirror, prepare, packages, files, onDownloadStart };
}

it('holds the newest package once, and nothing when there is nothing newer', async () => {
  const { mirror, prepare, packages, files, onDownloadStart } = await startMirror();
  mkdirSync(join(mirror.directory, 'from-before'), { recursive: true });
  expect(await prepare()).toBe('ready');
  expect(files()).toEqual([NAME, 'RELEASES']);
  expect(readFileSync(join(mirror.directory, 'RELEASES'), 'utf8')).toBe(entryOf());
  expect(await prepare()).toBe('ready');
  // Two calls and one download: the second call found the file with matching size and digest.
  expect(onDownloadStart.mock.calls).toEqual([['1.2.0']]);
  // The right size proves nothing.
  writeFileSync(join(mirror.directory, NAME), Buffer.alloc(content.length));
  await prepare();
  expect(packages()).toHaveLength(2);
  expect(await prepare('1.2.0')).toBe('up-to-date');
  expect(existsSync(mirror.directory)).toBe(false);
});

it.each([
  ['the rest only', undefined],
  ['all of it where the server sends no less', 'no-ranges' as const],
])('fetches after a break %s', async (_what, trouble) => {
  const { server, mirror, prepare, packages, files } = await startMirror();
  server.trouble = 'breaks-off';
  await expect(prepare()).rejects.toThrow();
  // RELEASES is absent because it is written after the package has been verified.
  expect(files()).toEqual([`${NAME}.partial`]);
  // What was sent last may be lost with the connection.
  const { size } = statSync(join(mirror.directory, `${NAME}.partial`));
  server.trouble = trouble;
  expect(await prepare()).toBe('ready');
  // Both cases ask for the rest; where the server ignores the range, the file is written again
  // from its first byte.
  expect(packages()).toEqual([`/${NAME}`, `/${NAME} bytes=${size}-`]);
  expect(readFileSync(join(mirror.directory, NAME)).equals(content)).toBe(true);
});

it('gives up on a server that falls silent, and keeps what it has', async () => {
  const { server, mirror, prepare, files } = await startMirror({ stallLimit: 300 });
  mkdirSync(mirror.directory, { recursive: true });
  // On a busy machine not a byte may come within that time.
  writeFileSync(join(mirror.directory, `${NAME}.partial`), content.subarray(0, 1000));
  server.trouble = 'silent';
  await expect(prepare()).rejects.toThrow('The update download stalled.');
  expect(files()).toEqual([`${NAME}.partial`]);
});

// The entries are off by one byte in either direction from 6,000,000, or have the first six digits
// of the digest replaced while the size stays right.
it.each([
  ['more than was announced', entryOf(5_999_999), 'The update package is larger than RELEASES declares.'],
  ['less', entryOf(6_000_001), 'The downloaded update package failed verification.'],
  ['something else', entryOf().replace(/^.{6}/, 'ffffff'), 'The downloaded update package failed verification.'],
])('takes no package when the server sends %s', async (_what, releases, message) => {
  const { prepare, files } = await startMirror({ releases });
  await expect(prepare()).rejects.toThrow(message);
  // In the first case a part may stay behind under its .partial name, so just the finished name is
  // ruled out.
  expect(files()).not.toContain(NAME);
});

it('says with which status the server refuses', async () => {
  const { server, prepare } = await startMirror();
  server.trouble = 'unavailable';
  await expect(prepare()).rejects.toMatchObject({ name: 'UpdateFeedError', status: 503 });
});
