/*
 * Builds the manager of the runtime daemon for one endpoint and gives it the callbacks by which it
 * finds, judges and ends a daemon. The packaged runtime, if this machine has one, supplies the
 * executable to start, the release that the probe asks for and the digest that a running daemon is
 * matched against. The native backend is probed on the side: the manager is returned before the
 * outcome is known, and a failure is just logged.
 */
import type { Logger } from '@vorn/kernel';
import { endLeftDaemon, queryDaemonInfo } from '@vorn/notebook-client';
import { namesOfRunning } from './namesOfNotebooks';
import { packagedRuntimed } from './packagedRuntimed';
import { createDaemonPeerAuthenticator } from './peer/createDaemonPeerAuthenticator';
import { probePeerCredentialBackend } from './peer/resolveDaemonPeerIdentity';
import { RuntimedDaemonManager } from './RuntimedDaemonManager';
import { customSocketPath, runtimedSocketPath } from './runtimedSocketPath';

/** `resources` is the folder of the packaged runtimes. */
export function createDaemonManager({
  resources,
  logger,
}: {
  resources: string;
  logger: Logger;
}): RuntimedDaemonManager {
  const socketPath = runtimedSocketPath();
  const packaged = packagedRuntimed(resources);
  void probePeerCredentialBackend().then((isThere) => {
    if (isThere) return;
    logger.warn(
      'The notebook runtime daemon cannot be authenticated, because the native peer-credential backend failed to load. Every daemon will be treated as untrusted. In packaged builds this usually means that its native module was not unpacked from the application archive.',
    );
  });
  // Without a packaged runtime the list is empty, and a daemon that this program did not start is
  // refused.
  const authenticate = createDaemonPeerAuthenticator({ allowedExecutableSha256: packaged ? [packaged.sha256] : [] });
  return new RuntimedDaemonManager({
    executablePath: packaged?.executablePath,
    socketPath,
    allowSpawn: customSocketPath() === undefined,
    probe: async () => (await queryDaemonInfo({ socketPath, release: packaged?.sha256 })) !== undefined,
    async authenticatePeer(peer) {
      const verdict = await authenticate(peer);
      // Asks again only after a refusal. What follows can change the reason, but it cannot turn a
      // refusal into trust.
      if (verdict.trusted || !(await queryDaemonInfo({ socketPath }))?.isLeft) return verdict;
      const running = await namesOfRunning(socketPath);
      if (!running) return verdict;
      const reason = `Cells of ${running} still run in another version of Vorn Zudovuz, which ended unexpectedly. Try again when they are done, or quit and start again to stop them.`;
      return { trusted: false, reason };
    },
    // One that does not answer has ended.
    endLeft: () => endLeftDaemon({ socketPath }).catch(() => null),
    logger,
  });
}
