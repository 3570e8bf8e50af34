/*
 * Waits until the server's state yields a non-empty key, asks the window's service for its
 * connection, and stores key and connection together on that service. A view that mounts later
 * starts from the stored record and need not wait for the promise. The effect runs again for
 * another key or service.
 */
import { useDomainState } from '@vorn/kernel/react';
import { type ServerConnection, serverObject } from '@vorn/plugin-core/contracts';
import { useEffect, useState } from 'react';
import { useChatWindow } from './ChatWindowContext';

/** Changes whenever another server process answers; empty while none does. */
const readyKey = ({ status, version }: { status: string; version?: string | null }) =>
  status === 'ready' ? `ready\n${version ?? ''}` : '';

/** The connection to the agent server while it is ready, for views that ask it something themselves. */
export function useAgentServerConnection(): { connection: ServerConnection | undefined; isPending: boolean } {
  const service = useChatWindow();
  const key = useDomainState(serverObject, readyKey);
  const [known, setKnown] = useState(service?.knownConnection);

  useEffect(() => {
    if (!service || !key) return undefined;
    let isCurrent = true;
    service.openStream();
    service.connection.then(
      (connection) => {
        // An equal pair keeps its record, so setKnown gets the same reference and causes no
        // further render.
        const isNew = service.knownConnection?.key !== key || service.knownConnection.connection !== connection;
        if (isNew) service.knownConnection = { key, connection };
        if (isCurrent) setKnown(service.knownConnection);
      },
      () => isCurrent && setKnown(undefined),
    );
    return () => void (isCurrent = false);
  }, [service, key]);

  // When the key changes, the old record stops matching in that very render, before the effect has
  // run.
  const connection = service && key && known?.key === key ? known.connection : undefined;
  return { connection, isPending: connection === undefined };
}
