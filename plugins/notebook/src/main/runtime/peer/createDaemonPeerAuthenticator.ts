/*
 * Decides whether the process behind the daemon's endpoint is to be trusted. It resolves who
 * listens there, adds the digest or signature of the program where that matters, and leaves the
 * verdict to `evaluateDaemonPeer`. The steps that touch the system are options with real defaults,
 * so they can be replaced one by one.
 */
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { evaluateDaemonPeer, type PeerIdentity, type PeerVerdict } from './evaluateDaemonPeer';
import { resolveDaemonPeerIdentity } from './resolveDaemonPeerIdentity';
import { verifySignature } from './verifySignature';

export type { PeerVerdict };

/** `spawnedPid` is that of the daemon which this program started; none for one that ran already. */
export type AuthenticatePeer = (peer: { socketPath: string; spawnedPid?: number | undefined }) => Promise<PeerVerdict>;

export interface DaemonPeerAuthenticatorOptions {
  allowedExecutableSha256: readonly string[];
  selfUid?: number | undefined;
  resolvePeerIdentity?: (socketPath: string) => Promise<PeerIdentity | undefined>;
  canonicalize?: (path: string) => Promise<string>;
  hashExecutable?: (path: string) => Promise<string>;
  verifySignature?: (path: string) => Promise<boolean>;
}

export function createDaemonPeerAuthenticator({
  allowedExecutableSha256,
  selfUid = process.getuid?.(),
  resolvePeerIdentity = resolveDaemonPeerIdentity,
  canonicalize = (path) => realpath(path),
  hashExecutable = sha256OfFile,
  verifySignature: isSigned = verifySignature,
}: DaemonPeerAuthenticatorOptions): AuthenticatePeer {
  /** Adds what tells one program from another. */
  const identifyProgram = async (identity: PeerIdentity): Promise<PeerIdentity> => {
    // With no path or no allowed digest the evaluation refuses anyway, so the file is not read.
    if (!identity.executablePath || allowedExecutableSha256.length === 0) return identity;
    try {
      // Links are resolved first, so that the digest, the signature and the path in a refusal
      // concern the same real file.
      const executablePath = await canonicalize(identity.executablePath);
      // An unreadable file counts as unknown, which still leaves the signature to be tried.
      const executableSha256 = await hashExecutable(executablePath).catch(() => undefined);
      const isKnown = executableSha256 !== undefined && allowedExecutableSha256.includes(executableSha256);
      const trustedSignature = !isKnown && (await isSigned(executablePath));
      return { ...identity, executablePath, executableSha256, trustedSignature };
    } catch {
      // The identity goes on without a new digest or signature, rather than failing the whole
      // check.
      return identity;
    }
  };

  return async ({ socketPath, spawnedPid }) => {
    const identity = await resolvePeerIdentity(socketPath);
    // For a daemon started here the process number decides, so its executable is not hashed.
    if (spawnedPid !== undefined) return evaluateDaemonPeer(identity, { pid: spawnedPid }, { selfUid });
    return evaluateDaemonPeer(identity && (await identifyProgram(identity)), { allowedExecutableSha256 }, { selfUid });
  };
}

async function sha256OfFile(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  // Lower-case hex, compared as text: allowed digests must be written the same way.
  return hash.digest('hex');
}
