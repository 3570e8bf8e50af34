import { setTimeout as wait } from 'node:timers/promises';
import type { DevToolsSession } from '../browser/DevToolsPipe';

interface PictureOptions {
  /** Pixels of a picture for each pixel of the page. */
  scale(): number;
  show(picture: Buffer, number: number): void;
}

const QUALITY = 90;
const RETRY_MS = 50;
/** While one is drawn, the next ones are already on their way. */
const LONGEST_QUEUE = 3;

/** Draws a page while somebody looks, in the size of the place where it is shown. Only the newest picture counts. */
export class GuestPictures {
  #session: DevToolsSession | undefined;
  #size = { width: 0, height: 0 };
  #isShown = false;
  #isRunning = false;
  #isUpdating = false;
  #lastShown = 0;
  #lastDrawn = 0;
  #next: string | undefined;

  constructor(private readonly options: PictureOptions) {}

  /** From now on the pictures are those of another page. */
  async follow(session: DevToolsSession): Promise<void> {
    this.#session = session;
    this.#isRunning = false;
    this.#lastDrawn = this.#lastShown;
    this.#next = undefined;
    session.on('Page.screencastFrame', ({ data, sessionId }) => {
      void session.trySend('Page.screencastFrameAck', { sessionId });
      if (session !== this.#session) return;
      this.#next = data;
      this.#show();
    });
    await this.#fit();
    void this.#update();
  }

  resize(width: number, height: number) {
    this.#size = { width, height };
    void this.#fit();
    void this.#update();
  }

  setShown(isShown: boolean) {
    this.#isShown = isShown;
    void this.#update();
  }

  /** There is time for another picture. */
  drawn(number: number) {
    this.#lastDrawn = Math.max(this.#lastDrawn, number);
    this.#show();
  }

  #show() {
    if (this.#lastShown - this.#lastDrawn >= LONGEST_QUEUE || this.#next === undefined) return;
    this.options.show(Buffer.from(this.#next, 'base64'), ++this.#lastShown);
    this.#next = undefined;
  }

  async #fit() {
    const scale = this.options.scale();
    const [width, height] = [Math.round(this.#size.width / scale), Math.round(this.#size.height / scale)];
    if (width < 1 || height < 1) return;
    const metrics = { width, height, deviceScaleFactor: 0, mobile: false };
    await this.#session?.trySend('Emulation.setDeviceMetricsOverride', metrics);
  }

  get #mayRun() {
    return this.#isShown && this.#size.width > 0 && this.#size.height > 0;
  }

  /** The browser refuses to begin while one page takes the place of another, so it is asked until it agrees. */
  async #update() {
    if (this.#isUpdating) return;
    this.#isUpdating = true;
    while (this.#session?.isOpen && this.#mayRun !== this.#isRunning) {
      const session = this.#session;
      const mayRun = this.#mayRun;
      const command = mayRun
        ? session.send('Page.startScreencast', { format: 'jpeg', quality: QUALITY })
        : session.send('Page.stopScreencast');
      const isDone = await command.then(
        () => true,
        () => false,
      );
      if (!isDone) await wait(RETRY_MS);
      else if (session === this.#session) this.#isRunning = mayRun;
    }
    this.#isUpdating = false;
  }
}
