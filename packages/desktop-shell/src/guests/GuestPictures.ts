import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { ViewSize } from './messages';

const QUALITY = 90;
const RETRY_MS = 50;
/** While one is drawn, the next ones are already on their way. */
const LONGEST_QUEUE = 3;
/** After so long without a picture nothing moves in the page any more. */
const STILL_MS = 200;

/** Draws a page while somebody looks, in the size of the place where it is shown. Only the newest picture counts. */
export class GuestPictures {
  #session: DevToolsSession | undefined;
  size: ViewSize;
  /** Device pixels for each pixel of the browser. */
  #scale = 1;
  #isShown = false;
  #isRunning = false;
  #isUpdating = false;
  /** There is something newer than the latest picture, and the browser may send none of it until it begins anew. */
  #isOutdated = false;
  #lastCame = 0;
  #still: NodeJS.Timeout | undefined;
  #lastShown = 0;
  #lastDrawn = 0;
  #next: string | undefined;

  constructor(
    pixelRatio: number,
    private readonly show: (picture: Buffer, number: number) => void,
  ) {
    this.size = { width: 0, height: 0, pixelRatio };
  }

  /** From now on the pictures are those of another page. */
  async follow(session: DevToolsSession, scale: number): Promise<void> {
    this.#session = session;
    this.#scale = scale;
    this.#isRunning = false;
    this.#lastDrawn = this.#lastShown;
    this.#next = undefined;
    session.on('Page.screencastFrame', ({ data, sessionId, metadata }) => {
      void session.trySend('Page.screencastFrameAck', { sessionId });
      if (session !== this.#session) return;
      this.#awaitLast(metadata);
      this.#next = data;
      this.#show();
    });
    await this.#fit();
    void this.#update();
  }

  resize(size: ViewSize) {
    this.size = size;
    void this.#fit().then(() => this.#renew());
  }

  setShown(isShown: boolean) {
    this.#isShown = isShown;
    void this.#update();
  }

  /** Another view shows the pictures, and none of those that the last one has yet to draw. */
  changeView() {
    this.#lastDrawn = this.#lastShown;
    this.setShown(false);
  }

  /** There is time for another picture. */
  drawn(number: number) {
    this.#lastDrawn = Math.max(this.#lastDrawn, number);
    this.#show();
  }

  /**
   * While several pictures are on their way the browser drops new ones, also the last one: that of the next page perhaps, after
   * one in which something moved.
   */
  #awaitLast({ timestamp = 0 }: Protocol.Page.ScreencastFrameMetadata) {
    const isOneOfSeveral = timestamp * 1000 < this.#lastCame;
    this.#lastCame = Date.now();
    clearTimeout(this.#still);
    if (isOneOfSeveral) this.#still = setTimeout(() => this.#renew(), STILL_MS);
  }

  #renew() {
    this.#isOutdated = true;
    void this.#update();
  }

  #show() {
    if (this.#lastShown - this.#lastDrawn >= LONGEST_QUEUE || this.#next === undefined) return;
    this.show(Buffer.from(this.#next, 'base64'), ++this.#lastShown);
    this.#next = undefined;
  }

  async #fit() {
    const { pixelRatio } = this.size;
    const sizeIn = (ratio: number) => ({
      width: Math.round(this.size.width / ratio),
      height: Math.round(this.size.height / ratio),
    });
    const [drawn, page] = [sizeIn(this.#scale), sizeIn(pixelRatio)];
    if (Math.min(drawn.width, drawn.height, page.width, page.height) < 1) return;
    await Promise.all([
      this.#session?.trySend('Emulation.setVisibleSize', drawn),
      // The page has the pixels of its window, and pictures those of the browser.
      this.#session?.trySend('Emulation.setDeviceMetricsOverride', {
        ...page,
        deviceScaleFactor: pixelRatio,
        scale: pixelRatio / this.#scale,
        dontSetVisibleSize: true,
        mobile: false,
      }),
    ]);
  }

  get #mayRun() {
    return this.#isShown && this.size.width > 0 && this.size.height > 0;
  }

  /** The browser refuses to begin while one page takes the place of another, so it is asked until it agrees. */
  async #update() {
    if (this.#isUpdating) return;
    this.#isUpdating = true;
    while (this.#session?.isOpen) {
      const session = this.#session;
      if (!this.#isRunning) this.#isOutdated = false;
      const mayRun = this.#mayRun && !this.#isOutdated;
      if (mayRun === this.#isRunning) break;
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
