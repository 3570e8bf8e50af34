import type { AgentConfig, OAuthAuthorization, ProviderList } from '@vorn/agent-client';
import { KernelError } from '@vorn/kernel';
import type { ServerConnection } from '../../contracts';
import { createGlobalAgentClient } from './globalAgentClient';

type Answers = Readonly<Record<string, string>>;

/** What the agent server does for providers and models. */
export type ModelsClient = ReturnType<typeof createModelsClient>;

export function createModelsClient(connection: ServerConnection) {
  const agent = createGlobalAgentClient(connection);

  return {
    listAiProviders: async (): Promise<ProviderList> => (await agent.provider.list({})).data,

    /** By provider id. Without them the providers can still be listed, so a failure counts as none. */
    listAiProviderAuthMethods: async (): Promise<Record<string, unknown>> =>
      (await agent.provider.auth({}).catch(() => undefined))?.data ?? {},

    readGlobalConfig: async (): Promise<AgentConfig> => (await agent.global.config.get()).data,

    /** The server merges the patch record by record; a field that is null is deleted. */
    updateGlobalConfig: async (config: AgentConfig): Promise<void> => {
      await agent.global.config.update({ config });
    },

    setApiKey: async (providerID: string, key: string, metadata: Answers = {}): Promise<void> => {
      const extra = Object.keys(metadata).length > 0 && { metadata: { ...metadata } };
      await agent.auth.set({ providerID, auth: { type: 'api', key, ...extra } });
    },

    removeApiKey: async (providerID: string): Promise<void> => {
      await agent.auth.remove({ providerID });
    },

    authorizeAiProviderOAuth: async (
      providerID: string,
      method: number,
      inputs: Answers = {},
    ): Promise<OAuthAuthorization> => {
      const extra = Object.keys(inputs).length > 0 && { inputs: { ...inputs } };
      const { data } = await agent.provider.oauth.authorize({ providerID, method, ...extra });
      if (!data) throw new KernelError('BUSINESS', 'Vorn did not return OAuth authorization details.');
      return data;
    },

    completeAiProviderOAuth: async (
      providerID: string,
      method: number,
      code?: string,
      signal?: AbortSignal,
    ): Promise<void> => {
      await agent.provider.oauth.callback({ providerID, method, ...(code && { code }) }, { signal });
    },

    /** Has the agent read its configuration and credentials anew at the next call. What was saved counts also when it fails. */
    disposeInstances: async (): Promise<void> => {
      await agent.global.dispose({ throwOnError: false });
    },
  };
}
