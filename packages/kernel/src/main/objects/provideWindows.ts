/*
 * Turns requests to open, focus, hide and close windows into calls on a host, and keeps a record
 * of each window the host has reported. Requests go out through `requireHost`; what becomes of
 * them comes back through the returned `events`, and only these add or remove records.
 * `openedWith` joins both directions, as params and key are not taken from the host's report. The
 * events change the state before they emit.
 */
import { kernelWindowsObject, kernelWindowViewPoint, type WindowRecord } from '../../builtin/windows';
import type { KernelCore } from '../../core/types';
import type { CallerContext, MethodImplementations } from '../../domain-objects/types';
import { KernelError } from '../../errors';
import { KERNEL_OWNER } from '../../ids';
import type { WindowEvents, WindowHost } from '../MainKernelHost';

type OpenInput = Parameters<MethodImplementations<typeof kernelWindowsObject>['open']>[0];
type Opened = { windowId: string; opened: boolean };
type OpenedWith = Pick<WindowRecord, 'params' | 'key'>;

interface WindowsControl {
  /**
   * Nothing here handles `unloaded`, so whoever needs complete `WindowEvents` has to add it.
   */
  events: Omit<WindowEvents, 'unloaded'>;
  focusedWindow(): string | undefined;
}

/** Provides `kernel/windows`: opens windows on plugins' views, and knows which are open. */
export function provideWindows(
  { extensions, kernelSdk }: Pick<KernelCore, 'extensions' | 'kernelSdk'>,
  host: WindowHost | undefined,
  runCommand: (windowId: string, command: string) => void,
): WindowsControl {
  /** What the windows were opened with. The host may report a window before or after `open` has its id. */
  const openedWith = new Map<string, OpenedWith>();
  /** The keyed windows that are being opened, by view and key. */
  const opening = new Map<string, Promise<string>>();

  // Fails when a window is asked for and not when the object is provided, so the state exists
  // without a host too.
  const requireHost = () => {
    if (host) return host;
    throw new KernelError('UNAVAILABLE', 'Windows are not available here.');
  };

  const requireView = (view: string, caller: CallerContext) => {
    const contribution = extensions.all(kernelWindowViewPoint).find(({ key }) => key === view);
    if (!contribution) throw new KernelError('NOT_FOUND', `No window view "${view}".`);
    // The kernel may open any view; a plugin only those it contributed itself.
    if (caller.pluginId !== KERNEL_OWNER && caller.pluginId !== contribution.pluginId) {
      throw new KernelError('PERMISSION_DENIED', 'Plugins can only open their own window views.');
    }
    return contribution;
  };

  const openNew = async (
    { view, params = {}, key, ...input }: OpenInput,
    metadata: ReturnType<typeof requireView>['metadata'],
  ) => {
    // Only a missing size falls back to the view's own. If that is missing too, the property is
    // left out of the call and not passed as undefined.
    const width = input.width ?? metadata.width;
    const height = input.height ?? metadata.height;
    const windowId = await requireHost().open({
      view,
      title: input.title ?? metadata.title,
      params,
      ...(width !== undefined && { width }),
      ...(height !== undefined && { height }),
    });
    const given = { params, ...(key !== undefined && { key }) };
    // Stored before `change`, which covers both orders: a window already reported has a record
    // with empty params, and `change` fills it in; for one not yet reported `change` does nothing,
    // and `opened` reads the map later.
    openedWith.set(windowId, given);
    change(windowId, given);
    return windowId;
  };

  const showExisting = (view: string, key: string): string | undefined => {
    const windows = Object.entries(provider.state.windows);
    // A window opened without a key never matches, as `key` is a string here. The empty array
    // makes both names undefined when nothing is found.
    const [windowId, record] = windows.find(([, window]) => window.view === view && window.key === key) ?? [];
    if (windowId === undefined) return undefined;
    if (record?.hidden) setHidden(windowId, false);
    requireHost().focus(windowId);
    return windowId;
  };

  const open = async (input: OpenInput, caller: CallerContext): Promise<Opened> => {
    const { view, key } = input;
    const { metadata } = requireView(view, caller);
    requireHost();
    if (key === undefined) return { windowId: await openNew(input, metadata), opened: true };
    const existing = showExisting(view, key);
    if (existing !== undefined) return { windowId: existing, opened: false };
    // The line break keeps pairs apart: view `a` with key `bc` and view `ab` with key `c` would
    // otherwise both give `abc`.
    const place = `${view}\n${key}`;
    const underWay = opening.get(place);
    // A second caller shares the first one's window, or its failure; its own params, title and
    // size are not used.
    if (underWay) return { windowId: await underWay, opened: false };
    const window = openNew(input, metadata);
    // There is no `await` between the lookup and this line, so two calls for one place can't both
    // open a window.
    opening.set(place, window);
    try {
      return { windowId: await window, opened: true };
    } finally {
      // Removed after a failure as well, so that the next call tries anew.
      opening.delete(place);
    }
  };

  const setHidden = (windowId: string, hidden: boolean) => {
    // The host comes first: if it throws, the record stays as it was.
    requireHost().setHidden(windowId, hidden);
    change(windowId, { hidden });
  };

  // The functions above use `provider`, `recordOf` and `change` before these are assigned, so none
  // of them may run until the setup has got past those lines.
  const provider = kernelSdk.domainObjects.provide(kernelWindowsObject, () => ({
    initialState: { windows: {} },
    methods: {
      open,
      focus: ({ windowId }) => requireHost().focus(windowId),
      close: ({ windowId }) => requireHost().close(windowId),
      focusMain: () => requireHost().focusMain(),
      runInMain({ command }) {
        requireHost().focusMain();
        const main = Object.entries(provider.state.windows).find(([, { role }]) => role === 'main');
        if (main) runCommand(main[0], command);
      },
      setHidden({ windowId, hidden }) {
        const record = recordOf(windowId);
        if (!record) throw new KernelError('NOT_FOUND', 'No such window.');
        if (record.role === 'main') throw new KernelError('VALIDATION', "The main window can't be hidden.");
        setHidden(windowId, hidden);
      },
    },
  }));

  // Ids are plain property names, so an id such as `constructor` must not find what the object
  // inherits.
  const recordOf = (windowId: string): WindowRecord | undefined =>
    Object.hasOwn(provider.state.windows, windowId) ? provider.state.windows[windowId] : undefined;

  const change = (windowId: string, changes: Partial<WindowRecord>) => {
    const record = recordOf(windowId);
    // A report that comes after the window was closed must not bring its record back.
    if (!record) return;
    provider.update(({ windows }) => ({ windows: { ...windows, [windowId]: { ...record, ...changes } } }));
  };

  const events: WindowsControl['events'] = {
    opened(windowId, { role, view }) {
      // What `open` was given replaces the empty params; a window that the host opened by itself
      // keeps them.
      const record = {
        role,
        ...(view !== undefined && { view }),
        params: {},
        ...openedWith.get(windowId),
        focused: false,
        hidden: false,
      };
      provider.update(({ windows }) => ({ windows: { ...windows, [windowId]: record } }));
      provider.emit('opened', { windowId });
    },
    focused(windowId) {
      change(windowId, { focused: true });
      provider.emit('focused', { windowId });
    },
    blurred(windowId) {
      change(windowId, { focused: false });
      provider.emit('blurred', { windowId });
    },
    closed(windowId) {
      openedWith.delete(windowId);
      extensions.clearRemoteImplementations(`window:${windowId}`);
      provider.update(({ windows }) => ({
        windows: Object.fromEntries(Object.entries(windows).filter(([id]) => id !== windowId)),
      }));
      provider.emit('closed', { windowId });
    },
  };

  const focusedWindow = () => Object.entries(provider.state.windows).find(([, { focused }]) => focused)?.[0];
  return { events, focusedWindow };
}
