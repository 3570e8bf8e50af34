import { messageOf, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { scopedLogger } from '../platform/logger';
import type { StoreWarning } from '../platform/storeFiles';

/** What happened to store files: kept from before the first window, and told there. */
export class StoreProblems {
  readonly #logger = scopedLogger('stores');
  readonly #problems: { sentence: string; detail: string }[] = [];
  #show = () => {};

  readonly warn: StoreWarning = (sentence, error) => {
    this.#logger.warn(sentence, error);
    this.#problems.push({ sentence, detail: messageOf(error) });
    this.#show();
  };

  showIn({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): void {
    domainObjects.track(notificationsObject, {
      added: ({ methods }) => {
        this.#show = () => {
          for (const { sentence: description, detail } of this.#problems.splice(0)) {
            const notice = { level: 'warning' as const, title: 'A file could not be used', description, detail };
            methods.post(notice).catch((error: unknown) => this.#logger.error('Nobody was told', error));
          }
        };
        // The plugin has only just registered it, and is not done with that.
        queueMicrotask(() => this.#show());
      },
    });
  }
}
