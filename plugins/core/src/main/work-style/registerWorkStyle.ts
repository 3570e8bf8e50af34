/*
 * Ties the domain object for the work style to the writer that edits the agent's permission rules.
 * Both methods check the caller before they open a client for the running server. Applying goes
 * through a queue, and the new style becomes state only after the writer has finished, so a
 * failure leaves the old style showing.
 */
import type { AgentConfig } from '@vorn/agent-client';
import { createCallerGuard, createQueue, type PluginSdk } from '@vorn/kernel';
import { workStyleObject, type ServerConnection } from '../../contracts';
import { connectToServer, createGlobalAgentClient } from '../models/globalAgentClient';
import { toBusinessError } from '../models/toBusinessError';
import { readSection } from './planSection';
import { conflictingKeys } from './reviewFirstRules';
import { WorkStyleWriter, type PermissionClient } from './WorkStyleWriter';

const requireSettings = createCallerGuard(
  ['vorn.core', 'vorn.shell'],
  'Only vorn.core and vorn.shell set the work style.',
);

function createPermissionClient(connection: ServerConnection): PermissionClient {
  const { config, dispose } = createGlobalAgentClient(connection).global;
  return {
    readGlobalPermission: async () => (await config.get()).data.permission,
    async updateGlobalPermission(permission) {
      // A `permission` of null has to get through as well, since that deletes; hence the cast.
      await config.update({ config: { permission } as AgentConfig });
    },
    async disposeInstances() {
      // The rules are saved: the agent reads them at its next start at the latest.
      await dispose({ throwOnError: false });
    },
  };
}

/** Provides `vorn.core/work-style`: how often the agent asks before it edits files or runs commands. */
export function registerWorkStyle(sdk: PluginSdk): void {
  // One writer for the whole registration: it remembers the user's own rules between two calls,
  // and a new one for each call would have nothing to give back.
  const writer = new WorkStyleWriter();
  // Applying reads, plans and then writes. Two at once would plan from the same old section.
  const inTurn = createQueue();

  sdk.domainObjects.provide(workStyleObject, (context) => {
    const openClient = async () => createPermissionClient(await connectToServer(context.domainObjects));
    return {
      initialState: { style: null },
      methods: {
        // For `{ edit: 'allow' }` this gives `['edit']`, because the rule there is `ask`. A single
        // action `'allow'` is read as `{ '*': 'allow' }` and gives no keys.
        async conflicts(_input, caller) {
          requireSettings(caller);
          const client = await openClient();
          return { keys: conflictingKeys(readSection(await client.readGlobalPermission())) };
        },
        async apply({ style }, caller) {
          requireSettings(caller);
          const applied = inTurn(async () => {
            await writer.apply(style, await openClient());
            context.setState({ style });
          });
          await applied.catch((error: unknown) => {
            context.logger.warn('Could not apply the work style', error);
            throw toBusinessError(error, 'Could not save your work style.');
          });
        },
      },
    };
  });
}
