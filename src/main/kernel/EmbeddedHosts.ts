import { embeddedHostOrigin } from '@vorn/addresses';
import type { DesktopShell, RequestHandler } from '@vorn/desktop-shell';
import type { Disposer, EmbeddedHost } from '@vorn/kernel';

/** The hosts of the pages that plugins show inside frames. */
export class EmbeddedHosts {
  readonly #shell: Pick<DesktopShell, 'grantPermissions' | 'serve'>;
  readonly #answer: RequestHandler;
  readonly #hosts = new Map<string, EmbeddedHost>();

  constructor(shell: Pick<DesktopShell, 'grantPermissions' | 'serve'>, answer: RequestHandler) {
    this.#shell = shell;
    this.#answer = answer;
  }

  readonly list = (): EmbeddedHost[] => [...this.#hosts.values()];

  /** A later registration of the same host takes the place of the earlier one. */
  register(host: EmbeddedHost): Disposer {
    this.#hosts.set(host.host, host);
    const origin = embeddedHostOrigin(host.host);
    void this.#shell.grantPermissions(origin, host.permissions ?? []);
    const stop = this.#shell.serve(new URL(origin).host, this.#answer, {
      isOpen: (request) => !host.routes || !Object.hasOwn(host.routes, new URL(request.url).pathname),
    });
    return () => {
      stop();
      this.#hosts.delete(host.host);
    };
  }
}
