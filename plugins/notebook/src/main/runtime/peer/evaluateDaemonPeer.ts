/** The process at the other end of a connection, as the system knows it. */
export interface PeerIdentity {
  pid: number;
  /** None on Windows. */
  uid?: number | undefined;
  executablePath?: string | undefined;
  /** Of the executable; looked at only for a daemon that ran already. */
  executableSha256?: string | undefined;
  trustedSignature?: boolean | undefined;
}

export type PeerExpectation =
  /** The very process that this program started. */
  { pid: number } | { allowedExecutableSha256: readonly string[] };

export type PeerVerdict = { trusted: true } | { trusted: false; reason: string };

const refuse = (reason: string): PeerVerdict => ({ trusted: false, reason });

/** Whether notebooks, files and code may be handed to this process. */
export function evaluateDaemonPeer(
  identity: PeerIdentity | undefined,
  expectation: PeerExpectation,
  { selfUid }: { selfUid?: number | undefined },
): PeerVerdict {
  if (!identity) return refuse("Could not read the runtime daemon's peer credentials.");
  const { pid, uid, executablePath, executableSha256: digest, trustedSignature } = identity;
  if (uid !== undefined && selfUid !== undefined && uid !== selfUid) {
    return refuse(`The runtime daemon socket is owned by uid ${uid}, not this user (uid ${selfUid}).`);
  }
  if ('pid' in expectation) {
    if (pid === expectation.pid) return { trusted: true };
    return refuse(
      `The process answering the runtime daemon socket (pid ${pid}) is not the daemon this app started (pid ${expectation.pid}).`,
    );
  }
  if (!executablePath) {
    return refuse(
      "The runtime daemon's executable could not be identified, so it cannot be matched against the trusted runtimed image.",
    );
  }
  const allowed = expectation.allowedExecutableSha256;
  if (allowed.length === 0) return refuse('No trusted runtimed release is available for an attached daemon.');
  if (!trustedSignature && (digest === undefined || !allowed.includes(digest))) {
    return refuse(
      `The runtime daemon is running an executable that does not match the trusted runtimed release or signing identity: ${executablePath}.`,
    );
  }
  return { trusted: true };
}
