/*
 * Publishes the discovered plugins with their states, the current issues and the ids that are
 * turned off, and lets callers change the last of these. The current list of disabled ids is held
 * in the provider's state, so a refresh after a plugin or issue change has to hand it back in.
 */
import { kernelPluginsObject } from '../../builtin/plugins';
import type { KernelCore } from '../../core/types';
import { KernelError } from '../../errors';
import type { MainKernelHost } from '../MainKernelHost';

type Core = Pick<
  KernelCore,
  'discovery' | 'kernelSdk' | 'pluginState' | 'onPluginStateChange' | 'issues' | 'onIssuesChange'
>;

/** Provides `kernel/plugins`. What is turned on or off here applies at the next start. */
export function providePluginsObject(
  core: Core,
  initiallyDisabled: readonly string[],
  host: MainKernelHost['plugins'],
): void {
  const { plugins } = core.discovery;
  const readState = (disabled: readonly string[]) => ({
    plugins: Object.fromEntries(
      plugins.map(({ manifest: { id, displayName, version }, status }) => [
        id,
        { displayName, version, state: core.pluginState(id) ?? status },
      ]),
    ),
    issues: [...core.issues()],
    disabled: [...disabled],
  });
  const requirePlugin = (pluginId: string) => {
    if (plugins.some(({ manifest }) => manifest.id === pluginId)) return;
    throw new KernelError('NOT_FOUND', `No plugin "${pluginId}".`);
  };
  const setDisabled = (disabled: readonly string[]) => {
    // Saving comes first: if the host throws, the state still shows the former list.
    host?.saveDisabled(disabled);
    provider.setState(readState(disabled));
  };

  const provider = core.kernelSdk.domainObjects.provide(kernelPluginsObject, () => ({
    initialState: readState(initiallyDisabled),
    methods: {
      setEnabled({ pluginId, enabled }) {
        // Only turning off needs a known plugin, so an id left over from one that is gone can
        // still be taken off the list.
        if (!enabled) requirePlugin(pluginId);
        const others = provider.state.disabled.filter((id) => id !== pluginId);
        // The id was filtered out before, so it is never listed twice: turning off "a" in ["a",
        // "b"] gives ["b", "a"].
        setDisabled(enabled ? others : [...others, pluginId]);
      },
      setDisabled({ pluginIds }) {
        // All ids are checked before anything is saved, so one unknown id leaves the list as it
        // was.
        pluginIds.forEach(requirePlugin);
        setDisabled(Array.from(new Set(pluginIds)));
      },
    },
  }));
  core.onPluginStateChange((pluginId, state) => {
    provider.setState(readState(provider.state.disabled));
    provider.emit('state-changed', { pluginId, state });
  });
  core.onIssuesChange(() => provider.setState(readState(provider.state.disabled)));
}
