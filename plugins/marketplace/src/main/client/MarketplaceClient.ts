import { connectAgent } from '@vorn/agent-client';
import { KernelError } from '@vorn/kernel';
import type { ServerConnection } from '@vorn/plugin-core/contracts';
import { z } from 'zod';
import { MarketplaceItem, type MarketplaceItemRef, MarketplaceItemType } from '../../contracts';

/** For one folder, or for all of them. */
type AgentScope = 'project' | 'global';

const InstalledRecord = z.record(z.string(), z.object({ type: z.enum([...MarketplaceItemType.options, 'plugin']) }));
type InstalledRecord = z.infer<typeof InstalledRecord>;

const CatalogReply = z.object({
  items: z.array(z.unknown()),
  installed: z.object({ project: InstalledRecord, global: InstalledRecord }),
  errors: z.array(z.string()).default([]),
});

const ChangeReply = z.object({
  success: z.boolean(),
  error: z.string().optional(),
  filePath: z.string().optional(),
});

/** What the agent says of a refusal is told with its status. */
const ANSWERING = { throwOnError: false } as const;

const Refusal = z.object({ data: z.object({ message: z.string() }) });

/** What is installed for one folder, and for all of them. */
export interface InstalledListing {
  project: MarketplaceItemRef[];
  global: MarketplaceItemRef[];
  errors: string[];
}

/** Keys are written `<type>:<id>`. What the catalog has no place for is left out. */
function parseInstalledRecord(record: InstalledRecord): MarketplaceItemRef[] {
  return Object.entries(record).flatMap(([key, { type }]) =>
    type !== 'plugin' && key.startsWith(`${type}:`) ? { type, id: key.slice(type.length + 1) } : [],
  );
}

/** The agent's catalog and what is installed of it. What the agent answers is checked, and a refusal is a sentence. */
export class MarketplaceClient {
  readonly #connection: ServerConnection;

  constructor(connection: ServerConnection) {
    this.#connection = connection;
  }

  /** Every folder has the same catalog, so it is read only where it is wanted. */
  async list(directory: string): Promise<InstalledListing & { readCatalog: () => MarketplaceItem[] }> {
    const { items, installed, errors } = CatalogReply.parse(
      await answerOf(this.#marketplaceIn(directory).list({ directory }, ANSWERING)),
    );
    return {
      readCatalog: () => items.flatMap((item) => MarketplaceItem.safeParse(item).data ?? []),
      project: parseInstalledRecord(installed.project),
      global: parseInstalledRecord(installed.global),
      errors,
    };
  }

  /** Answers the file that was written, when the agent names it. */
  async install(
    directory: string,
    { type, id, content }: MarketplaceItem,
    target: AgentScope,
    { method, parameters }: { method?: string | undefined; parameters?: Record<string, string> | undefined },
  ): Promise<string | undefined> {
    const sent = { ...parameters, ...(method !== undefined && { __method: method }) };
    const reply = await answerOf(
      this.#marketplaceIn(directory).install(
        {
          directory,
          item: { type, id, content },
          target,
          ...(Object.keys(sent).length > 0 && { parameters: sent }),
        },
        ANSWERING,
      ),
    );
    return accepted(reply, 'Marketplace install failed.').filePath;
  }

  /** Answers the file in which the agent keeps what the person had written into the item. */
  async remove(directory: string, { type, id }: MarketplaceItemRef, scope: AgentScope): Promise<string | undefined> {
    const reply = await answerOf(
      this.#marketplaceIn(directory).remove({ directory, item: { type, id }, scope }, ANSWERING),
    );
    return accepted(reply, 'Marketplace removal failed.').filePath;
  }

  #marketplaceIn(directory: string) {
    return connectAgent(this.#connection, directory).vorncode.marketplace;
  }
}

async function answerOf(call: Promise<{ data?: unknown; error?: unknown; response?: Response }>): Promise<unknown> {
  const { data, error, response } = await call;
  if (response && !response.ok) {
    // Why the agent refuses a call can be something to mend, such as its configuration file.
    const reason = response.status < 500 && Refusal.safeParse(error).data?.data.message;
    const message = `Vorn Marketplace returned HTTP ${response.status}.${reason ? ` ${reason}` : ''}`;
    throw new KernelError('BUSINESS', message, { cause: error });
  }
  if (error !== undefined) {
    throw new KernelError('BUSINESS', 'Vorn Marketplace did not answer. Try again in a moment.', { cause: error });
  }
  return data;
}

function accepted(answer: unknown, fallback: string): z.infer<typeof ChangeReply> {
  const reply = ChangeReply.parse(answer);
  if (!reply.success) throw new KernelError('BUSINESS', reply.error || fallback);
  return reply;
}
