import { kernelServicesObject, KernelError, type PluginSdk, type Service } from '@vorn/kernel';
import { RUNTIME_SERVICE_KEY } from '../../contracts';
import type { NotebookHostService } from './NotebookHostService';

interface HostAccessOptions {
  create(): NotebookHostService;
  /** Somebody wants to use the runtime. */
  onUse(): void;
}

/** The host of the notebook pages: made when it is first wanted, and anew after its service has been stopped. */
export class NotebookHostAccess {
  readonly #sdk: PluginSdk;
  readonly #options: HostAccessOptions;
  #host: NotebookHostService | undefined;
  #isShutDown = false;

  constructor(sdk: PluginSdk, options: HostAccessOptions) {
    this.#sdk = sdk;
    this.#options = options;
  }

  /** What the kernel starts and stops. */
  readonly service: Service = {
    start: async () => {
      const { status, reason } = await this.#current().start();
      if (status === 'failed')
        throw new KernelError('UNAVAILABLE', reason ?? 'The notebook runtime daemon is unavailable.');
    },
    stop: async () => {
      const stopped = this.#host;
      this.#host = undefined;
      await stopped?.dispose();
    },
  };

  /** For every use but the service's own start, which this asks for. */
  readonly started = async (): Promise<NotebookHostService> => {
    // The host tries by itself again, and says what is wrong.
    await this.#sdk.domainObjects
      .get(kernelServicesObject)
      ?.methods.ensureStarted({ key: RUNTIME_SERVICE_KEY })
      .catch(() => {});
    const host = this.#current();
    this.#options.onUse();
    return host;
  };

  /** No host is made from now on. */
  async shutDown(): Promise<void> {
    this.#isShutDown = true;
    await this.#host?.dispose();
  }

  #current(): NotebookHostService {
    if (this.#isShutDown) throw new KernelError('UNAVAILABLE', 'Notebook runtime has shut down.');
    return (this.#host ??= this.#options.create());
  }
}
