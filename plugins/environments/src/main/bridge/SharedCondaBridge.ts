/*
 * Owns the one bridge backend that its callers share, made on the first request and again after a
 * release. A change of the telemetry preference goes to the backend that exists at that moment;
 * one made later reads the preference for itself. After disposal no more are handed out.
 */
import { KernelError, type Logger } from '@vorn/kernel';
import type { CondaPreferences } from './condaPreferences';
import type { BridgePayload } from './resolveBridgePath';
import { SidecarCondaBackend } from './SidecarCondaBackend';

interface SharedBridgeOptions {
  resolveBridge: () => BridgePayload | undefined;
  logger: Logger;
  preferences?: CondaPreferences | undefined;
  environment?: Readonly<Record<string, string>>;
}

/** Hands out one bridge to all who ask, made for the first of them. */
export class SharedCondaBridge {
  readonly #options: SharedBridgeOptions;
  readonly #unsubscribe: (() => void) | undefined;
  #backend?: SidecarCondaBackend | undefined;
  #isDisposed = false;
  /** The end of those that were given up. */
  #stopping: Promise<void> = Promise.resolve();

  constructor(options: SharedBridgeOptions) {
    this.#options = options;
    this.#unsubscribe = options.preferences?.onDidChangeAllowDataCollection((isAllowed) =>
      this.#backend?.setTelemetryEnabled(isAllowed),
    );
  }

  acquire(): SidecarCondaBackend {
    if (this.#isDisposed) throw new KernelError('UNAVAILABLE', 'The conda bridge has been stopped.');
    // When `#create` throws, nothing is stored, so the next call looks for the payload again.
    return (this.#backend ??= this.#create());
  }

  /** Stops the bridge. Who asks later gets a new one. */
  release(): Promise<void> {
    const backend = this.#backend;
    // Cleared before the wait, so that whoever asks during the shutdown gets a new backend and not
    // the one that is ending.
    this.#backend = undefined;
    // Joined to the earlier shutdowns: the promise then covers all backends released so far, even
    // when there is none to stop now.
    if (backend) this.#stopping = Promise.all([this.#stopping, backend.dispose()]).then(() => {});
    return this.#stopping;
  }

  async dispose(): Promise<void> {
    // Set first: a call to `acquire` during the wait below must fail, or it would start a bridge
    // that nothing stops.
    this.#isDisposed = true;
    this.#unsubscribe?.();
    await this.release();
  }

  #create(): SidecarCondaBackend {
    const { resolveBridge, logger, preferences, environment } = this.#options;
    const payload = resolveBridge();
    if (!payload) {
      const message = 'The conda bridge payload was not found. Ensure the bridge is packaged or BRIDGE_PAYLOAD is set.';
      throw new KernelError('UNAVAILABLE', message);
    }
    const { command, version } = payload;
    logger.info(`[conda-bridge] Using fernhold-bridge-sidecar v${version}: ${command.join(' ')}`);
    return new SidecarCondaBackend({
      command,
      logger,
      ...(preferences && {
        telemetry: {
          enabled: preferences.allowDataCollection,
          env: preferences.telemetryEnv,
          machineId: preferences.installationId,
        },
      }),
      ...(environment && { environment }),
    });
  }
}
