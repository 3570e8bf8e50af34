import type { GuestReport } from '../scripts/reports';
import type { FramePlace, WindowFrames } from '../windows/WindowFrames';
import type { FieldDescription, MouseMessage } from './messages';

/** In which frames of a guest the person is, and where in the window something in a frame lies. */
export class GuestPlaces {
  /** The frame that has the keyboard; undefined for the page itself. */
  keyboard: FramePlace | undefined;
  /** The frame in which the person chooses something. */
  field: FramePlace | undefined;
  /** Where the view lies in the window's page. */
  view: MouseMessage['view'] = { left: 0, top: 0, pixelRatio: 1 };

  constructor(
    private readonly frames: () => Promise<WindowFrames<GuestReport> | undefined>,
    /** Device pixels for each pixel of the page. */
    private readonly scale: () => number,
  ) {}

  async #inView(place: FramePlace, left: number, top: number) {
    const position = await (await this.frames())?.positionInWindow(place, left, top);
    const { x, y } = position ?? { x: left, y: top };
    return { x: x * this.scale(), y: y * this.scale() };
  }

  async boxInView(place: FramePlace, { x, y, width, height }: FieldDescription['box']) {
    const scale = this.scale();
    return { ...(await this.#inView(place, x, y)), width: width * scale, height: height * scale };
  }

  async inWindow(place: FramePlace, left: number, top: number) {
    const { x, y } = await this.#inView(place, left, top);
    const { pixelRatio } = this.view;
    return { x: x / pixelRatio + this.view.left, y: y / pixelRatio + this.view.top };
  }
}
