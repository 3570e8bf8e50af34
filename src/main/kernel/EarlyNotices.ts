import { messageOf, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { scopedLogger } from '../platform/logger';
import type { StoreWarning } from '../platform/storeFiles';

interface Warning {
  title: string;
  description: string;
  detail: string;
}

/** What went wrong before there was a window: kept, and told in the first one. */
export class EarlyNotices {
  readonly #logger = scopedLogger('stores');
  readonly #warnings: Warning[] = [];
  #show = () => {};

  post(warning: Warning): void {
    this.#warnings.push(warning);
    this.#show();
  }

  readonly warnOfStore: StoreWarning = (sentence, error) => {
    this.#logger.warn(sentence, error);
    this.post({ title: 'A file could not be used', description: sentence, detail: messageOf(error) });
  };

  showIn({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): void {
    domainObjects.track(notificationsObject, {
      added: ({ methods }) => {
        this.#show = () => {
          for (const warning of this.#warnings.splice(0)) {
            methods
              .post({ level: 'warning', ...warning })
              .catch((error: unknown) => this.#logger.error('Nobody was told', error));
          }
        };
        // The plugin has only just registered it, and is not done with that.
        queueMicrotask(() => this.#show());
      },
    });
  }
}
