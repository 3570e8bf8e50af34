/*
 * Merges three layers into one record per declared flag: an override wins over the source, and the
 * source over the declared default. The declarations are read once, so the set of ids stays fixed
 * for the life of the service. The follower calls refresh when values may have changed, and
 * refresh updates the state, the context keys and the listeners if a value or the readiness
 * differs.
 */
import { kernelFlagsObject, type FlagRecord, type FlagValue } from '../../builtin/flags';
import type { KernelCore } from '../../core/types';
import { collectFlagDeclarations } from './collectFlagDeclarations';
import { FlagSourceFollower } from './FlagSourceFollower';

type FlagOverrides = Readonly<Record<string, FlagValue>>;

interface FlagService {
  /** Tells the flag source who the user is, now and at every change. */
  start(): void;
  /** Releases the flag sources. Never fails. */
  dispose(): Promise<void>;
}

/** Provides `kernel/flags`, and keeps a context key for each flag. */
export function createFlagService(
  core: Pick<KernelCore, 'discovery' | 'extensions' | 'kernelSdk'>,
  overrides: FlagOverrides = {},
): FlagService {
  const { domainObjects, context } = core.kernelSdk;
  const declarations = collectFlagDeclarations(core);

  const compute = (sourceValues: Readonly<Record<string, FlagValue>> | null) => {
    const valueOf = (id: string, byDefault: FlagValue): Pick<FlagRecord, 'value' | 'origin'> => {
      // False and an empty text are values too, so undefined alone passes on to the next layer.
      const overridden = ownValue(overrides, id);
      if (overridden !== undefined) return { value: overridden, origin: 'override' };
      const given = ownValue(sourceValues ?? {}, id);
      return given === undefined ? { value: byDefault, origin: 'default' } : { value: given, origin: 'source' };
    };
    const flags = Array.from(declarations, ([id, declaration]): [string, FlagRecord] => [
      id,
      { ...declaration, ...valueOf(id, declaration.default) },
    ]);
    return { ready: sourceValues !== null, flags: Object.fromEntries(flags) };
  };
  // Strictly true: a flag with the text 'true' sets its key to false.
  const setContextKey = (id: string, value: FlagValue | undefined) => context.set(`flag:${id}`, value === true);

  const provider = domainObjects.provide(kernelFlagsObject, () => ({ initialState: compute({}), methods: {} }));
  for (const [id, { value }] of Object.entries(provider.state.flags)) setContextKey(id, value);

  const refresh = () => {
    const { state } = provider;
    const next = compute(source.values());
    const changed = Object.keys(next.flags).filter((id) => next.flags[id]?.value !== state.flags[id]?.value);
    // When ready alone has changed, the state is still set but no event goes out.
    if (changed.length === 0 && next.ready === state.ready) return;
    provider.setState(next);
    // Keys follow the state and the event comes last, so a listener finds both already updated.
    for (const id of changed) setContextKey(id, next.flags[id]?.value);
    if (changed.length > 0) provider.emit('changed', { ids: changed });
  };
  const source = new FlagSourceFollower(core, refresh);

  return { start: () => source.start(), dispose: () => source.dispose() };
}

function ownValue(values: Readonly<Record<string, FlagValue>>, id: string): FlagValue | undefined {
  // Leaves out what an object inherits: the id `toString` would otherwise yield a function.
  return Object.hasOwn(values, id) ? values[id] : undefined;
}
