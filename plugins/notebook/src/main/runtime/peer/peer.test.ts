/*
 * Tests the trust in a daemon at three levels: the bare rules with invented identities, the
 * reading of a real peer from the system, and the authenticator with a real executable behind a
 * link. The second test needs the socket server that `beforeAll` opens in a temporary folder, and
 * the third puts its link in that same folder.
 */
import { createHash } from 'node:crypto';
import { mkdtemp, readFile, rm, symlink } from 'node:fs/promises';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createDaemonPeerAuthenticator } from './createDaemonPeerAuthenticator';
import { evaluateDaemonPeer, type PeerExpectation, type PeerIdentity } from './evaluateDaemonPeer';
import { resolveDaemonPeerIdentity } from './resolveDaemonPeerIdentity';

/**
 * Has the length of a SHA-256 in hex, but belongs to no real program here.
 */
const digest = 'a'.repeat(64);
const attached: PeerExpectation = { allowedExecutableSha256: [digest] };
const daemon: PeerIdentity = { pid: 7, uid: 1000, executablePath: '/opt/runtimed', executableSha256: digest };

// The last column is a piece of the expected refusal; undefined means that the peer is trusted.
test.each<[string, PeerIdentity | undefined, PeerExpectation, string | undefined]>([
  ['the daemon that was started', daemon, { pid: 7 }, undefined],
  ['another process in its place', daemon, { pid: 8 }, 'not the daemon this app started (pid 8)'],
  ['a known program that ran already', daemon, attached, undefined],
  ['an unknown program', { ...daemon, executableSha256: 'b' }, attached, 'does not match'],
  [
    'an unknown program that is signed',
    { ...daemon, executableSha256: 'b', trustedSignature: true },
    attached,
    undefined,
  ],
  ['a program that cannot be named', { pid: 7, uid: 1000 }, attached, 'could not be identified'],
  ['any program without a release', daemon, { allowedExecutableSha256: [] }, 'No trusted runtimed release'],
  ['another user, before all other rules', { ...daemon, uid: 0 }, { pid: 7 }, 'owned by uid 0'],
  ['nobody', undefined, attached, 'Could not read'],
])('%s', (_, identity, expectation, refusal) => {
  // Equals the uid of `daemon`, so the uid rule bites only in the row with uid 0. There pid 7
  // would match, which shows that the uid is looked at first.
  const verdict = evaluateDaemonPeer(identity, expectation, { selfUid: 1000 });
  expect(verdict).toEqual(refusal ? { trusted: false, reason: expect.stringContaining(refusal) } : { trusted: true });
});

let folder: string;
let server: Server;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'peer-'));
  // Incoming data is discarded, so that a connection can reach its end and `close` is not held up.
  server = createServer((socket) => socket.resume());
  await new Promise<void>((resolve) => server.listen(join(folder, 's'), resolve));
});
afterAll(async () => {
  server.close();
  await rm(folder, { recursive: true });
});

test('the system tells who listens', async () => {
  // The test is both server and client, so the system must name this very process as the peer.
  expect(await resolveDaemonPeerIdentity(join(folder, 's'))).toEqual({
    pid: process.pid,
    uid: process.getuid!(),
    executablePath: process.execPath,
  });
  // No socket has this name: the failed connection must give undefined, not an error.
  expect(await resolveDaemonPeerIdentity(join(folder, 'nothing'))).toBeUndefined();
});

test('a program is known by its bytes, under whatever name it was started', async () => {
  const link = join(folder, 'link');
  await symlink(process.execPath, link);
  const authenticate = (allowed: string) =>
    createDaemonPeerAuthenticator({
      allowedExecutableSha256: [allowed],
      // Stands in for the system and reports the link. It gives no uid, so the uid rule does not
      // apply.
      resolvePeerIdentity: async () => ({ pid: 7, executablePath: link }),
    })({ socketPath: '' });
  const node = createHash('sha256')
    .update(await readFile(process.execPath))
    .digest('hex');
  expect(await authenticate(node)).toEqual({ trusted: true });
  // The refusal names the real file instead of the link, which proves that the path was resolved.
  expect(await authenticate(digest)).toMatchObject({ reason: expect.stringContaining(process.execPath) });
});
