import type { Logger } from '@vorn/kernel';
import { queryDaemonInfo } from '@vorn/notebook-client';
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
  return new RuntimedDaemonManager({
    executablePath: packaged?.executablePath,
    socketPath,
    allowSpawn: customSocketPath() === undefined,
    probe: async () => (await queryDaemonInfo({ socketPath, release: packaged?.sha256 })) !== undefined,
    authenticatePeer: createDaemonPeerAuthenticator({ allowedExecutableSha256: packaged ? [packaged.sha256] : [] }),
    logger,
  });
}
