import { isAbsolute } from 'node:path';
import type { DesktopShell } from '@vorn/desktop-shell';

const hasLineBreak = (text: string) => /[\r\n]/.test(text);

const wasDone = (work: Promise<void>) =>
  work.then(
    () => true,
    () => false,
  );

/** The web address in its normal form, or undefined for anything that may not leave the program. */
export function webLinkOf(url: unknown): string | undefined {
  if (typeof url !== 'string' || !URL.canParse(url)) return undefined;
  const { protocol, href } = new URL(url);
  return protocol === 'http:' || protocol === 'https:' ? href : undefined;
}

/** Hands addresses and files to the system. It answers whether the system took them, and never fails. */
export class ZudovuzShell {
  readonly #shell: Pick<DesktopShell, 'clipboard' | 'desktop'>;
  readonly #onLinkRefused: (link: string) => void;

  constructor(shell: Pick<DesktopShell, 'clipboard' | 'desktop'>, onLinkRefused: (link: string) => void = () => {}) {
    this.#shell = shell;
    this.#onLinkRefused = onLinkRefused;
  }

  /** For links that the person follows, with nobody else to tell them that the system opens none. */
  async followLink(url: string): Promise<void> {
    const link = webLinkOf(url);
    if (link !== undefined && !(await this.openExternal(link))) this.#onLinkRefused(link);
  }

  async openExternal(url: unknown): Promise<boolean> {
    const link = webLinkOf(url);
    return link !== undefined && wasDone(this.#shell.desktop.openLink(link));
  }

  copyText(text: string): Promise<void> {
    return this.#shell.clipboard.writeText(text);
  }

  async showItemInFolder(path: string): Promise<boolean> {
    if (path === '' || hasLineBreak(path)) return false;
    return wasDone(this.#shell.desktop.showInFileManager(path));
  }

  async trashItem(path: string): Promise<boolean> {
    if (!isAbsolute(path) || hasLineBreak(path)) return false;
    return wasDone(this.#shell.desktop.moveToTrash(path));
  }
}
