import type { ShellPort } from '../DesktopShell';
import type { GuestMessage, ViewMessage } from './messages';

/** So long a page whose view has gone waits for another one that shows it; longer while there may be words in it. */
const HOMELESS_MS = 5000;

interface ShownPage {
  receive(message: ViewMessage): void;
  /** Its view has gone. */
  hide(): void;
  /** There may be words in it that somebody wants. */
  mustStay(): Promise<boolean>;
  close(): void;
}

/** The view in a window that shows a guest, at the other end of a port. Another one may take its place. */
export class GuestView {
  readonly #page: ShownPage;
  #port: ShellPort | undefined;
  #homeless: NodeJS.Timeout | undefined;

  constructor(page: ShownPage) {
    this.#page = page;
  }

  /** This view shows the page now; whatever an earlier one still says no longer counts. */
  connect(port: ShellPort): void {
    clearTimeout(this.#homeless);
    this.#port = port;
    port.onMessage((message) => this.#port === port && this.#page.receive(message as ViewMessage));
    port.onClose(() => {
      if (this.#port !== port) return;
      this.#page.hide();
      this.#awaitAnother();
    });
  }

  tell(message: GuestMessage): void {
    this.#port?.postMessage(message);
  }

  /** The page has closed. */
  end(): void {
    clearTimeout(this.#homeless);
    this.#port = undefined;
  }

  #awaitAnother(): void {
    const port = this.#port;
    const giveUp = async () => {
      const mustStay = await this.#page.mustStay();
      if (this.#port !== port) return;
      if (mustStay) this.#awaitAnother();
      else this.#page.close();
    };
    this.#homeless = setTimeout(() => void giveUp(), HOMELESS_MS).unref();
  }
}
