import { setTimeout as wait } from 'node:timers/promises';
import type { EventHub } from '../events/EventHub';
import { McpConnections } from '../mcp/McpConnections';
import type { McpSignIns } from '../mcp/McpSignIns';
import { Instance } from './Instance';

/** An editor may empty a file, or move it away, before it writes the new one. */
const SAVING_MS = 500;

/** One instance for each folder, loaded when it is first needed. One that is not there may be made or mounted yet. */
export class Instances {
  readonly #events: EventHub;
  readonly #environment: NodeJS.ProcessEnv;
  readonly #connections: McpConnections;
  readonly #loaded = new Map<string, Instance>();

  constructor(events: EventHub, environment: NodeJS.ProcessEnv, signIns: McpSignIns) {
    this.#connections = new McpConnections(signIns);
    this.#events = events;
    this.#environment = environment;
  }

  get(directory: string): Instance {
    const instance = this.#loaded.get(directory) ?? new Instance(directory, this.#environment, this.#connections);
    if (instance.hasFolder) this.#loaded.set(directory, instance);
    return instance;
  }

  /** With what is configured now. Fails while that cannot be read: nobody knows what it forbids. */
  async current(directory: string): Promise<Instance> {
    if (this.#isOutdated(directory, { ifUnreadable: true })) {
      await wait(SAVING_MS);
      if (this.#loaded.get(directory)?.isOutdated) this.disposeAll();
    }
    return this.get(directory);
  }

  #isOutdated(directory: string, { ifUnreadable }: { ifUnreadable: boolean }): boolean {
    try {
      return this.#loaded.get(directory)?.isOutdated ?? false;
    } catch {
      return ifUnreadable;
    }
  }

  /** Drops what was loaded for the folder, so that the next call reads the configuration anew. */
  dispose(directory: string): void {
    const instance = this.#loaded.get(directory);
    this.#loaded.delete(directory);
    instance?.mcp.close();
    this.#events.publish(directory, 'server.instance.disposed', { directory });
  }

  /** A skill that the agent has written itself, for instance, is there from now on, like one that was installed. */
  disposeOutdated(): void {
    const directories = Array.from(this.#loaded.keys());
    if (directories.some((directory) => this.#isOutdated(directory, { ifUnreadable: false }))) this.disposeAll();
  }

  /** Each folder has what is configured now. Its MCP servers go on, where they are the same: a chat may be at work with them. */
  disposeAll(): void {
    // A list of its own: each folder comes back into the map at its end.
    for (const directory of Array.from(this.#loaded.keys())) {
      this.dispose(directory);
      try {
        this.get(directory);
      } catch {
        // Whoever needs the folder next hears what is wrong with its configuration.
      }
    }
  }

  /** Drops everything, and ends the programs that were started for it. */
  async close(): Promise<void> {
    for (const directory of this.#loaded.keys()) this.dispose(directory);
    await this.#connections.stopAll();
  }
}
