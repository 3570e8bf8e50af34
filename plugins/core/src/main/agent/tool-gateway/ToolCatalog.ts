/*
 * Keeps a lookup table of the tools that plugins contribute, rebuilt whenever the source reports a
 * change. Each input schema is converted from zod to JSON Schema, and contributions that cannot be
 * served are left out with a warning. Listeners hear of a rebuild, and the version grows, only
 * when what callers can see of the tools has changed.
 */
import { type ContributionOf, type Logger, messageOf } from '@vorn/kernel';
import { z } from 'zod';
import {
  toolEndpointName,
  type ToolImplementation,
  type ToolMetadata,
  toolPermissionName,
  type toolPoint,
} from '../../../contracts';

type ToolContribution = ContributionOf<typeof toolPoint>;

export interface CatalogTool {
  /** The name at the endpoint. */
  name: string;
  /** The agent's name for the tool. */
  wireName: string;
  pluginId: string;
  description: string;
  inputSchema: Readonly<Record<string, unknown>>;
  metadata: ToolMetadata;
  implementation: ToolImplementation;
}

export interface ToolSource {
  list(): readonly ToolContribution[];
  subscribe(listener: () => void): () => unknown;
}

type Converted = { schema: Record<string, unknown> } | { problem: string };

/** The tools that plugins offer now, in the form in which they are served. */
export class ToolCatalog {
  readonly #source: ToolSource;
  readonly #logger: Pick<Logger, 'warn'>;
  readonly #listeners = new Set<() => void>();
  /**
   * Keyed by the zod schema object, so a rebuild converts only schemas it has not met, and a
   * schema that is dropped can be collected.
   */
  readonly #converted = new WeakMap<object, Converted>();
  readonly #warned = new Set<string>();
  readonly #stopFollowing: () => unknown;
  #byName: ReadonlyMap<string, CatalogTool> = new Map();
  /**
   * The fingerprint of an empty list, so a catalog that starts without tools stays at version 0.
   */
  #fingerprint = '[]';
  #version = 0;

  constructor(source: ToolSource, logger: Pick<Logger, 'warn'>) {
    this.#source = source;
    this.#logger = logger;
    // Built before subscribing, so the tools are there as soon as the constructor returns.
    this.#build();
    this.#stopFollowing = source.subscribe(() => this.#build());
  }

  /** Grows when a tool comes, goes or is described differently. */
  get version(): number {
    return this.#version;
  }

  get tools(): readonly CatalogTool[] {
    return [...this.#byName.values()];
  }

  find(name: string): CatalogTool | undefined {
    return this.#byName.get(name);
  }

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  dispose(): void {
    void this.#stopFollowing();
    this.#listeners.clear();
  }

  #build(): void {
    const byName = new Map<string, CatalogTool>();
    for (const { key, pluginId, metadata, implementation } of this.#source.list()) {
      if (!implementation) continue;
      const name = toolEndpointName(key);
      const converted = this.#convert(implementation.input);
      // The first contribution in the order of the source keeps the name. One that was skipped for
      // its schema does not take it.
      if (byName.has(name)) this.#warnSkipped(key, `"${name}" is already taken`);
      else if ('problem' in converted) this.#warnSkipped(key, converted.problem);
      else {
        const { description } = implementation;
        const wireName = toolPermissionName(key);
        byName.set(name, {
          name,
          wireName,
          pluginId,
          description,
          inputSchema: converted.schema,
          metadata,
          implementation,
        });
      }
    }
    // Replaced even when the fingerprint stays the same, so that find hands out the current
    // implementation after a plugin swaps it without changing the description.
    this.#byName = byName;
    const published = this.tools.map(({ name, description, inputSchema, metadata }) => [
      name,
      description,
      inputSchema,
      metadata,
    ]);
    // The order of the tools counts as well: the same tools in another order give another
    // fingerprint.
    const fingerprint = JSON.stringify(published);
    if (fingerprint === this.#fingerprint) return;
    this.#fingerprint = fingerprint;
    this.#version++;
    for (const listener of this.#listeners) listener();
  }

  #convert(input: z.ZodType): Converted {
    const known = this.#converted.get(input);
    if (known) return known;
    const converted = toObjectSchema(input);
    this.#converted.set(input, converted);
    return converted;
  }

  /**
   * Every rebuild meets the same problems again, so each sentence is logged once per catalog.
   */
  #warnSkipped(key: string, problem: string): void {
    const sentence = `Skipped tool "${key}": ${problem}.`;
    if (this.#warned.has(sentence)) return;
    this.#warned.add(sentence);
    this.#logger.warn(sentence);
  }
}

/** What a caller may send, before defaults and transformations. */
function toObjectSchema(input: z.ZodType): Converted {
  try {
    // Zod throws for types that JSON Schema cannot express, such as dates. That becomes a problem
    // of this one tool instead of ending the whole build.
    const { $schema: _schema, ...schema } = z.toJSONSchema(input, { io: 'input' });
    // A union of objects is refused too, as its schema has anyOf and no type at the top.
    return schema.type === 'object' ? { schema } : { problem: 'its input must be an object' };
  } catch (error) {
    return { problem: `its input has no JSON schema (${messageOf(error)})` };
  }
}
