/*
 * Starts a joined pair of test kernels with the core plugin, the shell and a guest, where the
 * caller supplies the main parts of the first two. It then provides the window, telemetry and data
 * collection objects itself, and only after that activates the main kernel. What happens ends up
 * in plain arrays and records that the result hands out: logged lines, tracked events and stored
 * data. The functions beside them change windows and consent while a test runs.
 */
import {
  kernelDataCollectionObject,
  kernelTelemetryObject,
  kernelWindowsObject,
  type Logger,
  type PluginManifestInput,
  type PluginSdk,
} from '@vorn/kernel';
import { createJoinedKernels, memoryStorage } from '@vorn/kernel/testing';
import { corePlugin } from '@vorn/plugin-core/contracts';
import { shellPlugin } from '../contracts';

/** A plugin that uses the shell as every other one does. */
export const guestManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.guest',
  displayName: 'Guest',
  version: '1.0.0',
};

export type WindowRoles = Record<string, 'main' | 'secondary'>;

interface MainSideOptions {
  /** What the shell's main part does. */
  register: (sdk: PluginSdk) => void | Promise<void>;
  /** What the core plugin's main part does. */
  core?: ((sdk: PluginSdk) => void) | undefined;
  /** Records on disk, by namespace. They change as the shell writes. */
  stored?: Record<string, object>;
  windows?: WindowRoles;
  guest?: PluginManifestInput;
  storageFolder?: string;
}

/** The main process as the shell sees it: its records, the program's windows, and whoever counts events. */
export async function startMainSide({
  register,
  core = () => {},
  stored = {},
  windows = { main: 'main' },
  guest = guestManifest,
  storageFolder = '',
}: MainSideOptions) {
  const lines: string[] = [];
  const record = (message: string) => void lines.push(message);
  // Warnings and errors share one list without their level; debug and info are dropped, so an
  // empty list means that nothing complained.
  const logger: Logger = { debug: () => {}, info: () => {}, warn: record, error: record };

  const { main, transport } = createJoinedKernels(
    [{ ...corePlugin, main: core }, { ...shellPlugin, main: register }, { manifest: guest }],
    { logger, hostServices: () => ({ storage: { ...memoryStorage(stored), dir: storageFolder } }) },
  );

  // With { main: 'main' } this gives one record under the id main, with that role, no params, and
  // neither focused nor hidden.
  const windowRecords = (roles: WindowRoles) => ({
    windows: Object.fromEntries(
      Object.entries(roles).map(([id, role]) => [id, { role, params: {}, focused: false, hidden: false }]),
    ),
  });
  const { domainObjects } = main.kernelSdk;
  const windowList = domainObjects.provide(kernelWindowsObject, () => ({
    initialState: windowRecords(windows),
    methods: {} as never,
  }));
  const tracked: { event: string; data?: unknown }[] = [];
  domainObjects.provide(kernelTelemetryObject, () => ({
    initialState: {},
    methods: { track: ({ event, data }: { event: string; data?: unknown }) => void tracked.push({ event, data }) },
  }));
  const consent = domainObjects.provide(kernelDataCollectionObject, () => ({
    initialState: { choice: false, allowed: false, installationId: 'installation', environment: 'development' },
    methods: {} as never,
  }));
  // Must come after the three objects above are provided, so that a main part can already find
  // them while it registers.
  await main.activate();

  return {
    main,
    transport,
    logger,
    lines,
    tracked,
    stored,
    // Hands over a full set of records and emits nothing itself. The two below do the opposite:
    // they emit the event and leave the records alone.
    setWindows: (roles: WindowRoles) => windowList.setState(windowRecords(roles)),
    closeWindow: (windowId: string) => windowList.emit('closed', { windowId }),
    focusWindow: (windowId: string) => windowList.emit('focused', { windowId }),
    allowDataCollection: (allowed: boolean) => consent.update((state) => ({ ...state, allowed })),
    /** Calls as the guest's main part. */
    guest: main.sdkFor('vorn.guest').domainObjects,
    shell: main.sdkFor('vorn.shell').domainObjects,
  };
}
