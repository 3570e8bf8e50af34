import type { EventHub } from '../events/EventHub';
import type { McpSignIns } from '../mcp/McpSignIns';
import { Instance } from './Instance';

/** One instance for each folder, loaded when it is first needed. */
export class Instances {
  readonly #events: EventHub;
  readonly #environment: NodeJS.ProcessEnv;
  readonly #signIns: McpSignIns;
  readonly #loaded = new Map<string, Instance>();

  constructor(events: EventHub, environment: NodeJS.ProcessEnv, signIns: McpSignIns) {
    this.#signIns = signIns;
    this.#events = events;
    this.#environment = environment;
  }

  get(directory: string): Instance {
    const instance = this.#loaded.get(directory) ?? new Instance(directory, this.#environment, this.#signIns);
    this.#loaded.set(directory, instance);
    return instance;
  }

  /** Drops what was loaded for the folder, so that the next call reads the configuration anew. */
  async dispose(directory: string): Promise<void> {
    const instance = this.#loaded.get(directory);
    this.#loaded.delete(directory);
    await instance?.mcp.close();
    this.#events.publish(directory, 'server.instance.disposed', { directory });
  }

  async disposeAll(): Promise<void> {
    await Promise.all([...this.#loaded.keys()].map((directory) => this.dispose(directory)));
  }
}
