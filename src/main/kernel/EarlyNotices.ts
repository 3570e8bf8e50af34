import { messageOf, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { scopedLogger } from '../platform/logger';
import { commandToOwn } from '../platform/foreignFolder';
import type { StoreWarning } from '../platform/stores/storeFiles';

interface Warning {
  /** A later warning under the same id takes the place of the earlier one. */
  id: string;
  title: string;
  description: string;
  detail: string;
}

/** What went wrong before there was a window: kept, and told in the first one. */
export class EarlyNotices {
  readonly #logger = scopedLogger('stores');
  readonly #unusedFiles: { sentence: string; reason: string }[] = [];
  readonly #foreignFolders: string[] = [];
  readonly #warnings = new Map<string, Warning>();
  #show = () => {};

  post(warning: Warning): void {
    this.#warnings.set(warning.id, warning);
    this.#show();
  }

  /** Files that cannot be used share a notice: there may be dozens, for example after one start as another user. */
  readonly warnOfStore: StoreWarning = (sentence, error) => {
    this.#logger.warn(sentence, error);
    const files = this.#unusedFiles;
    files.push({ sentence, reason: messageOf(error) });
    const content =
      files.length === 1
        ? { title: 'A file could not be used', description: sentence, detail: messageOf(error) }
        : {
            title: `${files.length} files could not be used`,
            description: 'The details say what that means for each.',
            detail: files.map((file) => `${file.sentence}\n${file.reason}`).join('\n\n'),
          };
    this.post({ id: 'unused-files', ...content });
  };

  /** One start with "sudo" may take several folders away, and the same command brings all of them back. */
  warnOfFolder(folder: string, userDataFolder: string): void {
    this.#logger.warn(`The folder "${folder}" belongs to somebody else.`);
    this.#foreignFolders.push(folder);
    const [first, ...others] = this.#foreignFolders;
    this.post({
      id: 'foreign-folders',
      title:
        others.length === 0
          ? 'A folder belongs to another user'
          : `${others.length + 1} folders belong to another user`,
      description:
        `What is in "${first}"${others.length > 0 ? ' and the others' : ''} cannot be shown, and what you do now is kept ` +
        `only until Vorn ends. To get everything back, quit Vorn and run in a terminal: ${commandToOwn(userDataFolder)}`,
      detail: this.#foreignFolders.join('\n'),
    });
  }

  showIn({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): void {
    domainObjects.track(notificationsObject, {
      added: ({ methods }) => {
        this.#show = () => {
          for (const warning of this.#warnings.values()) {
            methods
              .post({ level: 'warning', ...warning })
              .catch((error: unknown) => this.#logger.error('Nobody was told', error));
          }
          this.#warnings.clear();
        };
        // The plugin has only just registered it, and is not done with that.
        queueMicrotask(() => this.#show());
      },
    });
  }
}
