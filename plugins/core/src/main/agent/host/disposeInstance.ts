import { realpath } from 'node:fs/promises';
import { resolve } from 'node:path';
import type { AgentClient, GlobalAgentEvent } from '@vorn/agent-client';
import type { ServerConnection } from '../../../contracts';
import { createGlobalAgentClient } from '../../models/globalAgentClient';

const LIMIT_MS = 5000;

async function canonicalDirectory(directory: string): Promise<string> {
  const real = await realpath(directory).catch(() => resolve(directory));
  const trimmed = real.replace(/[/\\]+$/, '');
  return process.platform === 'linux' ? trimmed : trimmed.toLowerCase();
}

interface Watch {
  /** The server's events arrive, or never will. */
  subscribed: Promise<void>;
  /** The folder's instance has gone. Never settles when the stream ends before. */
  disposed: Promise<void>;
}

function watchInstanceDisposed(agent: AgentClient, key: string, signal: AbortSignal): Watch {
  let setSubscribed = () => {};
  let setDisposed = () => {};
  const subscribed = new Promise<void>((done) => (setSubscribed = done));
  const disposed = new Promise<void>((done) => (setDisposed = done));
  const isOurs = async ({ payload, directory }: GlobalAgentEvent) => {
    if (payload?.type !== 'server.instance.disposed') return false;
    const folder = payload.properties.directory || directory;
    return folder !== undefined && (await canonicalDirectory(folder)) === key;
  };
  const read = async () => {
    const { stream } = await agent.global.event({ signal, sseMaxRetryAttempts: 1 });
    for await (const event of stream) {
      setSubscribed();
      if (await isOurs(event)) {
        setDisposed();
        return;
      }
    }
  };
  // Without its events only the time limit ends the wait.
  read()
    .catch(() => {})
    .finally(setSubscribed);
  return { subscribed, disposed };
}

/** Has the server forget what it loaded for a folder, and waits until it has, at most for some seconds. */
export async function disposeInstance(connection: ServerConnection, directory: string) {
  const agent = createGlobalAgentClient(connection);
  const ending = new AbortController();
  const timer = setTimeout(() => ending.abort(), LIMIT_MS);
  const limit = new Promise<void>((done) => ending.signal.addEventListener('abort', () => done()));
  try {
    const { subscribed, disposed } = watchInstanceDisposed(agent, await canonicalDirectory(directory), ending.signal);
    await Promise.race([subscribed, limit]);
    await agent.instance.dispose({ directory });
    await Promise.race([disposed, limit]);
  } finally {
    clearTimeout(timer);
    ending.abort();
  }
}
