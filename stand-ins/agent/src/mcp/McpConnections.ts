import { McpConnection } from './McpConnection';
import type { McpEntry } from './McpConnection';
import type { McpSignIns } from './McpSignIns';

const UNUSED_MS = 5000;

/**
 * The connections of all folders. One whose entry stays as it is outlasts a change of the configuration: nobody waits for
 * its server to start again.
 */
export class McpConnections {
  readonly #signIns: McpSignIns;
  readonly #open = new Map<string, { connection: McpConnection; closing?: NodeJS.Timeout }>();

  constructor(signIns: McpSignIns) {
    this.#signIns = signIns;
  }

  /** Answers the connection, and what gives it back. */
  take(directory: string, name: string, entry: McpEntry): { connection: McpConnection; giveBack: () => void } {
    const key = JSON.stringify([directory, name, entry]);
    const known = this.#open.get(key) ?? { connection: new McpConnection(entry, directory, this.#signIns) };
    clearTimeout(known.closing);
    this.#open.set(key, known);
    const close = () => {
      this.#open.delete(key);
      void known.connection.close();
    };
    return {
      connection: known.connection,
      giveBack: () => {
        clearTimeout(known.closing);
        known.closing = setTimeout(close, UNUSED_MS).unref();
      },
    };
  }

  async stopAll(): Promise<void> {
    const connections = [...this.#open.values()].map(({ connection }) => connection);
    await Promise.all(connections.map((connection) => connection.stop()));
  }
}
