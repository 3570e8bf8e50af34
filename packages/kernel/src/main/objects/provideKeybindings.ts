import { kernelKeybindingsObject } from '../../builtin/app';
import type { KeybindingOverrides } from '../../keys/resolveKeybindings';
import { recordOf } from '../../records';
import type { PluginSdk } from '../../sdk/types';
import type { MainKernelHost } from '../MainKernelHost';

type Overrides = Record<string, string | null>;

/** Provides `kernel/keybindings`: the chords that the user chose. */
export function provideKeybindings({ domainObjects, logger }: PluginSdk, host: MainKernelHost['keybindings']): void {
  /** A file that somebody edited may hold anything; one bad entry costs neither the others nor the start. */
  const load = (): KeybindingOverrides => {
    const stored = Object.entries(recordOf(host?.load()));
    const isValid = (entry: [string, unknown]): entry is [string, string | null] =>
      typeof entry[1] === 'string' || entry[1] === null;
    const damaged = stored.filter((entry) => !isValid(entry)).map(([command]) => `"${command}"`);
    if (damaged.length > 0) logger.warn(`Ignored stored key bindings that are no chords: ${damaged.join(', ')}.`);
    return Object.fromEntries(stored.filter(isValid));
  };

  const set = (overrides: Overrides) => {
    host?.save(overrides);
    provider.setState({ overrides });
  };
  const change = (added: KeybindingOverrides, removed: readonly string[]) => {
    // What is given now stands last: of two commands with the same chord, that one keeps it.
    const kept = Object.entries(provider.state.overrides).filter(([command]) => !Object.hasOwn(added, command));
    const all = [...kept, ...Object.entries(added)];
    set(Object.fromEntries(all.filter(([command]) => !removed.includes(command))));
  };

  const provider = domainObjects.provide(kernelKeybindingsObject, () => ({
    initialState: { overrides: load() },
    methods: {
      setOverride: ({ command, chord }) => change({ [command]: chord }, []),
      reset: ({ command }) => change({}, [command]),
      update: ({ set: added, reset }) => change(added, reset),
      resetAll: () => set({}),
    },
  }));
}
