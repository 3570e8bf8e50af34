import type { DevToolsSession } from '../browser/DevToolsPipe';
import { ProtocolDoor } from '../ProtocolDoor';
import type { GuestTarget } from './GuestBrowser';

interface ToolWindows {
  /** The browser of the windows. */
  windowBrowser: DevToolsSession;
  /** Opens a window on the tools, and answers its target. */
  openTools(url: string): Promise<string>;
}

/**
 * The developer tools of a guest. They open in the browser of the windows, where they can be seen, and reach the page
 * through a door of their own.
 */
export class GuestTools {
  #open: Promise<{ targetId: string; door: ProtocolDoor }> | undefined;

  constructor(
    private readonly windows: ToolWindows,
    private readonly showColorScheme: () => void,
  ) {}

  async show(target: GuestTarget): Promise<void> {
    const tools = await this.#open?.catch(() => undefined);
    if (tools && (await this.#bringToFront(tools.targetId))) return;
    tools?.door.close();
    this.#open = this.#start(target);
    await this.#open;
  }

  /** Answers whether they are still there. */
  #bringToFront(targetId: string): Promise<boolean> {
    return this.windows.windowBrowser.send('Target.activateTarget', { targetId }).then(
      () => true,
      () => false,
    );
  }

  async #start({ pipe, targetId: pageId }: GuestTarget) {
    const attach = () => pipe.browser.send('Target.attachToTarget', { targetId: pageId, flatten: true });
    const door = await ProtocolDoor.open(pipe, attach, { onSchemeLeft: this.showColorScheme });
    const url = `devtools://devtools/bundled/devtools_app.html?ws=${door.address.replace('ws://', '')}`;
    return { targetId: await this.windows.openTools(url), door };
  }

  async close(): Promise<void> {
    const tools = await this.#open?.catch(() => undefined);
    this.#open = undefined;
    if (!tools) return;
    tools.door.close();
    await this.windows.windowBrowser.trySend('Target.closeTarget', { targetId: tools.targetId });
  }
}
