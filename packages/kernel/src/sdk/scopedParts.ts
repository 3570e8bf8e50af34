/*
 * Builds the objects through which a plugin's code reaches the kernel. `createScopedParts` binds
 * the common surface to a part: the plugin's options, the store that receives its registrations
 * and the subscriber its handles are read as. `implementWith` and `createProvide` call it again
 * with a fresh store, so one contribution or domain object can end before its plugin does; their
 * undo functions also go into the plugin's store, which ends them at the latest. Calls that
 * register, set or open something check `isActive` first, while reads, subscriptions and
 * `onDispose` don't.
 */
import type { ContextKeyService } from '../context-keys/ContextKeyService';
import type { KernelProcess } from '../definitions/domainObjects';
import type { ExtensionPointDefinition } from '../definitions/extensionPoints';
import { DisposableStore, type Disposer } from '../disposables';
import type { DomainObjectRegistry } from '../domain-objects/DomainObjectRegistry';
import type { DomainObjectProvider, Subscriber } from '../domain-objects/types';
import { KernelError } from '../errors';
import type { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import { qualifyId } from '../ids';
import type { Logger } from '../logger';
import type { DeclaredContribution } from '../manifest/declarePlugin';
import type { PluginManifest } from '../manifest/schema';
import type { PortHandlerRegistry } from '../transport/PortHandlerRegistry';
import { isWindowTransport, type KernelTransport } from '../transport/types';
import type { HostServices } from './hostServices';
import type {
  ContributionContext,
  DomainObjectContext,
  SdkContext,
  SdkDomainObjects,
  SdkExtensions,
  SdkPorts,
  SdkProvidedDomainObjects,
} from './types';

export interface PluginSdkOptions {
  /** A plugin's id or `kernel`. */
  pluginId: string;
  /**
   * Decides which context keys may be set here and whether ports can be handled.
   */
  process: KernelProcess;
  windowId?: string;
  manifest?: PluginManifest;
  /** Owns all that the plugin registers. */
  scope: DisposableStore;
  /** Whether the plugin may still register anything. */
  isActive: () => boolean;
  extensions: ExtensionRegistry;
  domainObjects: DomainObjectRegistry;
  contextKeys: ContextKeyService;
  logger: Logger;
  host: Partial<HostServices>;
  ports?: PortHandlerRegistry;
  /**
   * Has to be a window's transport for `ports.open`; with another, or none, that call fails.
   */
  transport?: KernelTransport;
}

/** Whose part of the plugin an SDK serves: its registrations end with the store, its handles name the subscriber. */
interface Part {
  options: PluginSdkOptions;
  store: DisposableStore;
  subscriber: Subscriber;
}

/**
 * Comes first in the calls that use it, before a store or registry is touched, so a refused call
 * leaves nothing to undo.
 */
function requireActive({ isActive, pluginId }: PluginSdkOptions): void {
  if (!isActive()) throw new KernelError('UNAVAILABLE', `Plugin "${pluginId}" is not active.`);
}

/** What every SDK and context has, bound to one part of the plugin. */
export function createScopedParts(part: Part) {
  const { pluginId, process, windowId, logger, host } = part.options;
  return {
    pluginId,
    process,
    ...(windowId !== undefined && { windowId }),
    logger,
    host,
    extensions: createExtensionsPart(part),
    domainObjects: createDomainObjectsPart({ ...part, domainObjects: part.options.domainObjects }),
    context: createContextPart(part),
    ports: createPortsPart(part),
    // In a nested context this is the store of that contribution or object, so the disposer runs
    // when that one ends, which may be long before the plugin does.
    onDispose: (disposer: Disposer) => part.store.add(disposer),
  };
}

function createExtensionsPart({ options, store }: Part): SdkExtensions {
  const { pluginId, extensions } = options;
  return {
    implement(target: ExtensionPointDefinition | DeclaredContribution, ...given: unknown[]) {
      requireActive(options);
      // Two call shapes arrive here: `implement(declared, implementation)` and `implement(point,
      // 'run', implementation)`. A `point` property marks the first, which brings its own id. In
      // both the implementation is the last argument, hence `given.at(-1)`.
      const [point, id] = 'point' in target ? [target.point, target.id] : [target, given[0] as string];
      return store.add(extensions.implement(pluginId, point, id, given.at(-1)));
    },
    implementWith({ point, id }, factory) {
      requireActive(options);
      const key = qualifyId(pluginId, id);
      // Made before the factory runs, so what the factory registers through its context already
      // has an owner if it throws.
      const own = createOwnStore(options, key);
      const subscriber: Subscriber = { kind: 'contribution', id: key, pointId: point.id, pluginId };
      const context: ContributionContext = {
        ...createScopedParts({ options, store: own.store, subscriber }),
        contributionKey: key,
        pointId: point.id,
      };
      // The factory is evaluated as an argument, so it runs before the registry hears of the
      // contribution. A throw from either one disposes of the own store and is passed on.
      const remove = own.disposeOnFailure(() => extensions.implement(pluginId, point, id, factory(context)));
      // The contribution leaves the registry before its own store is disposed of, so it isn't
      // offered while its resources are already going.
      return store.add(async () => {
        await remove();
        await own.dispose();
      });
    },
    add(point, contribution, implementation) {
      requireActive(options);
      const { key } = extensions.add(pluginId, point, contribution, implementation);
      return {
        key,
        update: (patch) => extensions.update(point.id, key, patch),
        remove: store.add(() => extensions.remove(point.id, key)),
      };
    },
    list: extensions.list.bind(extensions) as SdkExtensions['list'],
    exclusive: extensions.exclusive.bind(extensions) as SdkExtensions['exclusive'],
    // The registry reports the id of whichever point changed; the other points are filtered out
    // here.
    subscribe: ({ id }, listener) =>
      store.add(extensions.subscribe((pointId) => (pointId === id ? listener() : undefined))),
    async decide(point, input) {
      // The method is async, so a refusal is a rejected promise and not a throw at the call. The
      // owner comes from the registry, looked up by id, and not from the definition that the
      // caller passes.
      if (extensions.point(point.id).owner !== pluginId) {
        throw new KernelError('PERMISSION_DENIED', `Only the owner of "${point.id}" can run its decisions.`);
      }
      return extensions.decide(point, input);
    },
  };
}

export function createDomainObjectsPart({
  domainObjects,
  store,
  subscriber,
}: Omit<Part, 'options'> & { domainObjects: DomainObjectRegistry }): SdkDomainObjects {
  // Lets the registry put disposers of its own into this store, beside the one that `track`
  // returns.
  const addToScope = (disposer: Disposer) => store.add(disposer);
  return {
    get: (definition) => domainObjects.get(subscriber, definition, addToScope),
    track: (definition, callbacks) => store.add(domainObjects.track(subscriber, definition, callbacks, addToScope)),
    resolve: (ref) => domainObjects.resolve(ref),
  };
}

function createContextPart({ options, store }: Part): SdkContext {
  const { pluginId, process, contextKeys } = options;
  return {
    set(name, value) {
      requireActive(options);
      const key = qualifyId(pluginId, name);
      // A `window` key set from main gives the home `renderer`, which isn't `main`, so it is
      // refused. An undeclared key has no scope and thus no home; it passes this check and is left
      // to `contextKeys.set`.
      const scope = contextKeys.declarationFor(key)?.scope;
      const home: KernelProcess | undefined = scope && (scope === 'global' ? 'main' : 'renderer');
      if (home && home !== process) {
        const message = `Context key "${key}" is ${scope}-scoped and must be set in the ${home} process.`;
        throw new KernelError('VALIDATION', message);
      }
      contextKeys.set(pluginId, key, value);
    },
    get: (key) => contextKeys.get(key),
    evaluate: (clause) => contextKeys.evaluate(clause),
    subscribe: (listener) => store.add(contextKeys.subscribe(() => listener())),
  };
}

function createPortsPart({ options, store }: Part): SdkPorts {
  const { pluginId, process, ports, transport } = options;
  return {
    handle(name, handler) {
      requireActive(options);
      if (process !== 'main' || !ports) throw new KernelError('UNAVAILABLE', 'Ports are handled in the main process.');
      return store.add(ports.handle(qualifyId(pluginId, name), handler));
    },
    open(name, payload = null) {
      requireActive(options);
      if (!isWindowTransport(transport)) throw new KernelError('UNAVAILABLE', 'Ports are opened from a window.');
      // One end goes out with the request and the other is returned at once, without waiting for a
      // handler. Nothing is added to the store, so the returned port is the caller's to close.
      const { port1, port2 } = new MessageChannel();
      transport.openPort(qualifyId(pluginId, name), payload, port2);
      return port1;
    },
  };
}

/** Provides domain objects in the name of the plugin, each with a context and a lifetime of its own. */
export function createProvide({ options, store }: Omit<Part, 'subscriber'>): SdkProvidedDomainObjects['provide'] {
  const { pluginId, domainObjects } = options;
  return (definition, factory) => {
    requireActive(options);
    const { id } = definition;
    const own = createOwnStore(options, id);
    // Stays undefined until the registry takes the provision. Until then `provider` throws, so a
    // factory that touches the state fails with a clear message.
    let accepted: DomainObjectProvider | undefined;
    const provider = () => {
      if (accepted) return accepted;
      const message = `Domain object "${id}" is not registered yet; access state/setState/update/emit inside methods or start().`;
      throw new KernelError('UNAVAILABLE', message);
    };
    const context: DomainObjectContext = {
      ...createScopedParts({ options, store: own.store, subscriber: { kind: 'domain-object', id, pluginId } }),
      domainId: id,
      // Has to be a getter: a plain property would call `provider()` while the context is still
      // being built, and throw. Spreading the context too early would do the same.
      get state() {
        return provider().state;
      },
      setState: (state) => provider().setState(state),
      update: (change) => provider().update(change),
      emit: (event, ...payload) => provider().emit(event, ...payload),
    };
    const provided = own.disposeOnFailure(() => {
      const provision = factory(context as Parameters<typeof factory>[0]);
      const { withdraw } = domainObjects.provide(pluginId, definition, provision, (given) => {
        accepted = given as DomainObjectProvider;
      });
      return { provision, withdraw };
    });
    // In the store before `start` runs, so a failing `start` is undone the same way as a normal
    // end: withdrawn first, then its own store disposed of.
    const undo = store.add(() => {
      provided.withdraw();
      return own.dispose();
    });
    try {
      provided.provision.start?.();
    } catch (error) {
      // Not awaited, because `provide` answers synchronously; the caller gets the error of `start`
      // without waiting for the cleanup.
      void undo();
      throw error;
    }
    return provider() as ReturnType<typeof domainObjects.provide<typeof definition>>['provider'];
  };
}

/** The lifetime of one contribution or domain object within that of its plugin. */
function createOwnStore({ logger }: PluginSdkOptions, id: string) {
  const store = new DisposableStore();
  const dispose = () => store.dispose((error) => logger.error(`Cleanup of "${id}" failed`, error));
  return {
    store,
    dispose,
    // Covers synchronous failures only: a promise returned by `run` counts as success, even if it
    // rejects later.
    disposeOnFailure<Value>(run: () => Value): Value {
      try {
        return run();
      } catch (error) {
        void dispose();
        throw error;
      }
    },
  };
}
