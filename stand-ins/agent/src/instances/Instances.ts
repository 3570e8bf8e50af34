import type { EventHub } from '../events/EventHub';
import { McpConnections } from '../mcp/McpConnections';
import type { McpSignIns } from '../mcp/McpSignIns';
import { Instance } from './Instance';

/** One instance for each folder, loaded when it is first needed. */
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
    this.#loaded.set(directory, instance);
    return instance;
  }

  /** Drops what was loaded for the folder, so that the next call reads the configuration anew. */
  dispose(directory: string): void {
    const instance = this.#loaded.get(directory);
    this.#loaded.delete(directory);
    instance?.mcp.close();
    this.#events.publish(directory, 'server.instance.disposed', { directory });
  }

  /** A skill that the agent has written itself, for instance, is there from now on, like one that was installed. */
  disposeOutdated(directory: string): void {
    if (this.#loaded.get(directory)?.isOutdated) this.disposeAll();
  }

  disposeAll(): void {
    for (const directory of this.#loaded.keys()) this.dispose(directory);
  }

  /** Drops everything, and ends the programs that were started for it. */
  async close(): Promise<void> {
    this.disposeAll();
    await this.#connections.stopAll();
  }
}
