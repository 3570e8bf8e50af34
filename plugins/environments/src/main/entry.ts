/*
 * Wires the conda plugin into the main process. One SharedCondaBridge stands behind the conda
 * operations, and those serve both provideConda and the CondaRuntime that the llama runtime uses.
 * The bridge service warms up and releases that same bridge. offerToAgent builds the agent's tools
 * on the conda object, which has to be provided by then, so it comes last in register.
 */
import { definePlugin, type PluginEntry, type PluginSdk, requireObject, trackEvent } from '@vorn/kernel';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { condaObject, condaRuntimeObject, environmentsPlugin, ENVIRONMENTS_SETTINGS_SECTION } from '../contracts';
import { createCondaOperations } from './bridge/condaOperations';
import { condaPreferences } from './bridge/condaPreferences';
import { SharedCondaBridge } from './bridge/SharedCondaBridge';
import { createBridgeFinder } from './findBridge';
import { provideConda } from './provideConda';
import { CondaRuntime } from './runtime/CondaRuntime';
import { createLlamaRuntime } from './runtime/createLlamaRuntime';
import { createCondaChatConfig } from './tools/createCondaChatConfig';
import { createCondaTools } from './tools/createCondaTools';

export function createEnvironmentsMainPlugin(): PluginEntry {
  return definePlugin({
    register(sdk) {
      const { extensions, domainObjects, logger } = sdk;
      const findBridge = createBridgeFinder(sdk);
      const bridge = new SharedCondaBridge({ resolveBridge: findBridge, logger, preferences: condaPreferences(sdk) });
      sdk.onDispose(() => bridge.dispose());
      // The bridge is acquired per call and not once here, so a call that follows a release asks
      // for it anew.
      const conda = createCondaOperations((...call) => bridge.acquire().call(...call), logger);

      const { cancelJobs } = provideConda(sdk, { conda, hasBridge: () => findBridge() !== undefined });
      const runtime = new CondaRuntime({ conda, logger });
      domainObjects.provide(condaRuntimeObject, () => ({
        initialState: {},
        methods: { ensureEnvironment: (request) => runtime.ensureEnvironment(request) },
      }));
      extensions.implement(environmentsPlugin.services.bridge, {
        start: () => bridge.acquire().warmUp(),
        stop() {
          // Jobs are cancelled while the bridge is still held, so they end as cancelled and not as
          // failures of a bridge that went away.
          cancelJobs();
          return bridge.release();
        },
      });
      extensions.implement(environmentsPlugin.llamaRuntimes.conda, createLlamaRuntime(runtime, process.platform));
      offerToAgent(sdk);
    },
  });
}

function offerToAgent(sdk: PluginSdk): void {
  const { extensions, domainObjects } = sdk;
  const conda = domainObjects.get(condaObject)!;
  const tools = createCondaTools({
    conda: conda.methods,
    track: (event, data) => trackEvent(sdk, event, data),
    async openSettings() {
      const navigation = requireObject(domainObjects, navigationObject, 'The settings cannot be opened now.');
      await navigation.methods.openSettings({ section: ENVIRONMENTS_SETTINGS_SECTION });
    },
  });
  // The keys of createCondaTools must match those of environmentsPlugin.tools, because the key
  // picks the extension point.
  for (const [key, tool] of Object.entries(tools)) {
    extensions.implement(environmentsPlugin.tools[key as keyof typeof tools], tool);
  }
  // The state is read when the config asks for it, so a status that changes after registration
  // counts.
  extensions.implement(
    environmentsPlugin.chatConfigs.conda,
    createCondaChatConfig(() => conda.getState().status === 'ready'),
  );
}
