import { z } from 'zod';
import { defineDomainObject, defineMethod, type DomainObjectDefinition } from '../definitions/domainObjects';
import { noValue } from '../definitions/schemas';
import type { MethodImplementations, StateOf } from '../domain-objects/types';
import { KernelError, messageOf } from '../errors';
import { ownerOf } from '../ids';
import { hostServicesOf } from './hostServices';
import { openRepairedStore } from './repairedStore';
import type { PluginSdk } from './types';

type StoredDefinition = DomainObjectDefinition<z.ZodObject>;

interface StoredState<Definition extends StoredDefinition> {
  readonly state: StateOf<Definition>;
  /** Writes the given fields, and shows them once they are written. */
  save(change: Partial<StateOf<Definition>>): void;
}

/**
 * Provides a domain object of the main process whose whole state is kept on disk, in a file that has the object's name.
 * A damaged field, or an item of it, costs only itself, and what the file held then is kept beside it.
 */
export function provideStored<Definition extends StoredDefinition>(
  sdk: PluginSdk,
  definition: Definition,
  defaults: StateOf<Definition>,
  methods: (stored: StoredState<Definition>) => MethodImplementations<Definition>,
): void {
  const store = openRepairedStore<Record<string, unknown>>(hostServicesOf(sdk).storage, {
    namespace: definition.id.slice(ownerOf(definition.id).length + 1),
    fields: definition.state.shape as Record<string, z.ZodType>,
    defaults: defaults as Record<string, unknown>,
  });
  sdk.domainObjects.provide<StoredDefinition>(definition, (context) => ({
    initialState: store.snapshot(),
    methods: methods({
      get state() {
        return context.state as StateOf<Definition>;
      },
      save(change) {
        try {
          store.set(change);
        } catch (error) {
          throw new KernelError('INTERNAL', `Could not save the change: ${messageOf(error)}`, { cause: error });
        }
        context.setState({ ...context.state, ...change });
      },
    }) as MethodImplementations<StoredDefinition>,
  }));
}

/** Settings of a plugin: a domain object that every window shows and may change, field by field. */
export function defineSettings<Fields extends z.ZodRawShape>({
  id,
  description,
  fields,
  defaults,
}: {
  id: string;
  description: string;
  fields: Fields;
  defaults: z.output<z.ZodObject<Fields>>;
}) {
  const state = z.object(fields);
  const methods = { update: defineMethod(state.partial(), noValue) };
  return { ...defineDomainObject({ id, home: 'main', description, state, methods }), defaults };
}

/** Keeps the settings in the plugin's storage. */
export function provideSettings(
  sdk: PluginSdk,
  settings: DomainObjectDefinition<
    z.ZodObject,
    { update: ReturnType<typeof defineMethod<z.ZodObject, typeof noValue>> }
  > & {
    defaults: object;
  },
): void {
  provideStored(sdk, settings, settings.defaults as never, ({ save }) => ({ update: (change) => save(change) }));
}
