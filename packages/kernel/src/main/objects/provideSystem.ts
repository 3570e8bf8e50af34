/*
 * Holds the system state, made of usual values that the given ones override, and turns updates
 * into events. The whole new state is set before the first event goes out, and a field that keeps
 * its value causes none.
 */
import { kernelSystemObject, type SystemState } from '../../builtin/app';
import type { PluginSdk } from '../../sdk/types';

export interface SystemEvents {
  update(changes: Partial<SystemState>): void;
}

export function provideSystem({ domainObjects }: PluginSdk, initial: Partial<SystemState> = {}): SystemEvents {
  const usual: SystemState = { online: true, appearance: 'light', appFocused: true, suspended: false };
  const provider = domainObjects.provide(kernelSystemObject, () => ({
    initialState: { ...usual, ...initial },
    methods: {},
  }));
  return {
    update(changes) {
      // The old state has to be taken before setState for the comparisons below. With online true
      // before, { online: false } emits "offline" and nothing else.
      const before = provider.state;
      provider.setState({ ...before, ...changes });
      const { online, appearance, appFocused, suspended } = provider.state;
      if (online !== before.online) provider.emit(online ? 'online' : 'offline');
      if (appearance !== before.appearance) provider.emit('appearance-changed', { appearance });
      if (appFocused !== before.appFocused) provider.emit(appFocused ? 'app-focused' : 'app-blurred');
      if (suspended !== before.suspended) provider.emit(suspended ? 'suspend' : 'resume');
    },
  };
}
