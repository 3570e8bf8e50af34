/*
 * Wires the account, the terms, the agent host, models, work style, flags and telemetry into the
 * kernel through one SDK object. Registration runs in sequence because later steps use what
 * earlier ones made: the terms take the account, and the models get a preferences store that has
 * had its chance to take over older choices. The account and the host live in the closure, where
 * start and stop can reach what register created.
 */
import { dirname } from 'node:path';
import { definePlugin, hostServicesOf } from '@vorn/kernel';
import { type ProvidedAccount, provideAccount } from './account/provideAccount';
import { trackSignedIn } from './account/trackSignedIn';
import { type AgentHost, type AgentHostOptions, startAgentHost } from './agent/host/startAgentHost';
import { registerFlags } from './flags/registerFlags';
import { adoptLegacyPreferences } from './legacy/adoptLegacyPreferences';
import { ModelPreferencesStore } from './models/preferences/ModelPreferencesStore';
import { registerModels } from './models/registerModels';
import { registerTelemetry } from './telemetry/registerTelemetry';
import { provideTerms } from './terms/provideTerms';
import { registerWorkStyle } from './work-style/registerWorkStyle';

/** The agent and everything that it knows: the account, the terms, the chats, the models and the tools. */
export function createCoreMainPlugin(agentOptions: Omit<AgentHostOptions, 'signedIn'> = {}) {
  let account: ProvidedAccount | undefined;
  let agentHost: AgentHost | undefined;
  return definePlugin({
    async register(sdk) {
      account = provideAccount(sdk);
      await provideTerms(sdk, account);
      agentHost = await startAgentHost(sdk, { signedIn: trackSignedIn(sdk.domainObjects), ...agentOptions });
      const { storage } = hostServicesOf(sdk);
      const preferences = new ModelPreferencesStore(storage);
      // The older files lie in sibling folders of this plugin's own storage folder, hence its
      // parent.
      await adoptLegacyPreferences(preferences, dirname(storage.dir), sdk.logger);
      registerModels(sdk, { preferences });
      registerWorkStyle(sdk);
      registerFlags(sdk);
      registerTelemetry(sdk);
    },
    async start() {
      await agentHost?.start();
    },
    async stop() {
      account?.stop();
      // The variable is emptied before the wait, so a second stop finds no host to stop again.
      const host = agentHost;
      agentHost = undefined;
      await host?.stop();
    },
  });
}
