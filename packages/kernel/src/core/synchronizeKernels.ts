/*
 * Keeps context keys, implementations and domain objects of a window in step with the main
 * process. On the main side it answers a request for the whole state and then broadcasts later
 * changes. On the window side it listens to those broadcasts, reports the window's own
 * implementations and answers a function that fetches the whole state once. The window listens
 * before it asks, and the reply's number ties the fetched state to the broadcasts around it.
 * Without a link nothing is exchanged.
 */
import type { ContextKeyService, ContextValues } from '../context-keys/ContextKeyService';
import type { DomainObjectRegistry, DomainObjectSnapshot } from '../domain-objects/DomainObjectRegistry';
import { KernelError } from '../errors';
import type { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import type { ImplementationMap } from '../extensions/RemoteImplementations';
import { withTimeout } from '../timeouts';
import type { KernelLink } from '../transport/KernelLink';

export const HYDRATE_TIMEOUT_MS = 30_000;

const channels = {
  hydrate: 'kernel:hydrate',
  context: 'kernel:context',
  implementations: 'kernel:implementations',
} as const;

interface HydrateReply {
  /** The last change that the reply includes. */
  number: number;
  domainObjects: DomainObjectSnapshot[];
  context: ContextValues;
  implementations: ImplementationMap;
}

interface Registries {
  contextKeys: ContextKeyService;
  extensions: ExtensionRegistry;
  domainObjects: DomainObjectRegistry;
}

/** Keeps context keys and implementations known in both processes. Answers what a window runs before it activates. */
export function synchronizeKernels(link: KernelLink | undefined, registries: Registries): () => Promise<void> {
  if (link?.process === 'renderer') return followMainProcess(link, registries);
  if (link) informWindows(link, registries);
  // Only a window has something to wait for before it activates; here the state is already local.
  return async () => {};
}

function informWindows(
  { transport, broadcasts }: Extract<KernelLink, { process: 'main' }>,
  { contextKeys, extensions, domainObjects }: Registries,
): void {
  transport.handle(channels.hydrate, (_payload, origin): HydrateReply => {
    // A window that asks has just loaded: what it implemented before is gone.
    if (origin.process === 'renderer') extensions.clearRemoteImplementations(`window:${origin.windowId}`);
    // Number and states are read in one synchronous step, so no broadcast can slip between them
    // and the number fits what the reply holds.
    return {
      number: broadcasts.number,
      domainObjects: domainObjects.snapshot(),
      context: contextKeys.snapshot('global'),
      implementations: extensions.localImplementations(),
    };
  });
  transport.on(channels.implementations, (implementations, origin) => {
    if (origin.process !== 'renderer') return;
    extensions.setRemoteImplementations(`window:${origin.windowId}`, implementations as ImplementationMap);
  });
  // Sends the whole snapshot as it is when the microtask runs, so merging several changes into one
  // message loses none.
  contextKeys.subscribe(oncePerTurn(() => broadcasts.send(channels.context, contextKeys.snapshot('global'))));
  extensions.onLocalImplementationsChange(
    oncePerTurn(() => broadcasts.send(channels.implementations, extensions.localImplementations())),
  );
}

function followMainProcess(
  { transport, broadcasts }: Extract<KernelLink, { process: 'renderer' }>,
  { contextKeys, extensions, domainObjects }: Registries,
): () => Promise<void> {
  const setContext = (values: unknown) => contextKeys.replaceScope('global', values as ContextValues);
  const setImplementations = (implementations: unknown) =>
    extensions.setRemoteImplementations('main', implementations as ImplementationMap);
  broadcasts.on(channels.context, setContext);
  broadcasts.on(channels.implementations, setImplementations);
  extensions.onLocalImplementationsChange(
    oncePerTurn(() => transport.send(channels.implementations, extensions.localImplementations())),
  );
  return async () => {
    const reply = (await withTimeout(
      transport.request(channels.hydrate, null),
      HYDRATE_TIMEOUT_MS,
      () => new KernelError('TIMEOUT', `The main process did not answer within ${HYDRATE_TIMEOUT_MS} ms.`),
    )) as HydrateReply;
    domainObjects.hydrate(reply.domainObjects);
    setContext(reply.context);
    setImplementations(reply.implementations);
    // Comes last, when the states that include this change are in place.
    broadcasts.catchUp(reply.number);
  };
}

/** A plugin that registers fifty things says so once. */
function oncePerTurn(action: () => void): () => void {
  let isPlanned = false;
  return () => {
    if (isPlanned) return;
    isPlanned = true;
    queueMicrotask(() => {
      // Reset before the action runs, so a change that the action itself causes plans another run,
      // and an action that throws blocks no later one. Fifty calls in one synchronous stretch: the
      // first queues the microtask, the other 49 return, and the action runs once.
      isPlanned = false;
      action();
    });
  };
}
