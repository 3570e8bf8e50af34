import { z } from 'zod';
import { defineDomainObject, defineMethod, type DomainObjectDefinition } from '../definitions/domainObjects';
import { noValue } from '../definitions/schemas';
import type { DomainObjectProvider, MethodImplementations, StateOf } from '../domain-objects/types';
import { KernelError, messageOf } from '../errors';
import { ownerOf } from '../ids';
import { hostServicesOf, type KvStore } from './hostServices';
import { openRepairedStore } from './repairedStore';
import type { PluginSdk } from './types';

type StoredDefinition = DomainObjectDefinition<z.ZodObject>;

interface StoredState<Definition extends StoredDefinition> {
  readonly state: StateOf<Definition>;
  /** Writes the given fields, and shows them once they are written. */
  save(change: Partial<StateOf<Definition>>): void;
  /** Shows the given fields also where they cannot be written, which is made up for with their next change. */
  show(change: Partial<StateOf<Definition>>): void;
  emit: DomainObjectProvider<Definition>['emit'];
}

type StoredMethods<Definition extends StoredDefinition> = (
  stored: StoredState<Definition>,
) => MethodImplementations<Definition>;

/**
 * Provides a domain object of the main process whose whole state is kept on disk, in a file that has the object's name.
 * A damaged field, or an item of it, costs only itself, and what the file held then is kept beside it.
 */
export function provideStored<Definition extends StoredDefinition>(
  sdk: PluginSdk,
  definition: Definition,
  defaults: StateOf<Definition>,
  methods: StoredMethods<Definition>,
): StoredState<Definition> {
  const store = openRepairedStore<object>(hostServicesOf(sdk).storage, {
    namespace: definition.id.slice(ownerOf(definition.id).length + 1),
    fields: definition.state.shape,
    defaults,
  });
  return provideFromStore(sdk, definition, store as KvStore<StateOf<Definition>>, methods);
}

/** The same with a store of the plugin's own, which may hold more than the object's state. */
export function provideFromStore<Definition extends StoredDefinition>(
  sdk: PluginSdk,
  definition: Definition,
  store: Pick<KvStore<StateOf<Definition>>, 'get' | 'set'>,
  methods: StoredMethods<Definition>,
): StoredState<Definition> {
  const names = Object.keys(definition.state.shape) as (keyof StateOf<Definition>)[];
  // Not the object's own state: that lacks what a later version of the program may have added to a record.
  let state = Object.fromEntries(names.map((name) => [name, store.get(name)])) as StateOf<Definition>;
  const setState = (change: Partial<StateOf<Definition>>) => {
    state = { ...state, ...change };
    object.setState(state);
  };
  const stored: StoredState<Definition> = {
    get state() {
      return state;
    },
    save(change) {
      try {
        store.set(change);
      } catch (error) {
        throw new KernelError('INTERNAL', `Could not save the change: ${messageOf(error)}`, { cause: error });
      }
      setState(change);
    },
    show(change) {
      try {
        store.set(change);
      } catch {
        // Whoever changes more than what is shown hears of it.
      }
      setState(change);
    },
    emit: (...event) => (object as unknown as DomainObjectProvider<Definition>).emit(...event),
  };
  const object = sdk.domainObjects.provide<StoredDefinition>(definition, () => ({
    initialState: state,
    methods: methods(stored) as MethodImplementations<StoredDefinition>,
  }));
  return stored;
}

/**
 * Settings of a plugin: a domain object that every window shows and may change, field by field.
 * @public
 */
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

/**
 * Keeps the settings in the plugin's storage.
 * @public
 */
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
