import { createFileChooser, createKit, createMenus, createMessageBox, installSurfaces } from '#page';
import { scriptOf } from '../scripts/scriptOf';
import { PageException, type WindowFrames } from '../windows/WindowFrames';
import { icons } from './icons';
import { styles } from './styles';
import type { FolderAction, FolderView, MenuAnchor, MenuView, MessageBoxAnswer, MessageBoxView } from './views';

/** What the shell draws in a window's page. The code for it goes there when something is first drawn. */
export class Surfaces {
  constructor(
    private readonly frames: WindowFrames,
    private readonly shadowMode: 'open' | 'closed',
  ) {}

  async showMenu(items: readonly MenuView[], anchor: MenuAnchor): Promise<number | undefined> {
    const chosen = await this.#call('showMenu', items, anchor);
    return typeof chosen === 'number' ? chosen : undefined;
  }

  /** Undefined when the page went away before the person chose. */
  async showMessage(view: MessageBoxView): Promise<MessageBoxAnswer | undefined> {
    return (await this.#call('showMessage', view)) as MessageBoxAnswer | undefined;
  }

  /** Undefined when the person turned away. */
  async showFolder(view: FolderView): Promise<FolderAction | undefined> {
    return ((await this.#call('showFolder', view)) ?? undefined) as FolderAction | undefined;
  }

  async closeChooser(): Promise<void> {
    await this.#call('closeChooser');
  }

  async #call(name: string, ...values: unknown[]): Promise<unknown> {
    const expression = `surfaces.${name}(${values.map((value) => JSON.stringify(value)).join(',')})`;
    try {
      await this.#install();
      return await this.frames.evaluate(expression, { awaitPromise: true });
    } catch (error) {
      if (error instanceof PageException) throw error;
      // A page that closes or reloads takes its menus and boxes along.
      return undefined;
    }
  }

  async #install() {
    if (await this.frames.evaluate(`'surfaces' in globalThis`)) return;
    const options = { styles, icons, shadowMode: this.shadowMode };
    const parts = [createKit, createMenus, createMessageBox, createFileChooser];
    await this.frames.evaluate(scriptOf(installSurfaces, ...parts, options));
  }
}
