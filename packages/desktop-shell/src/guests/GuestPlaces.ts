import type { GuestReport } from '../scripts/reports';
import type { FramePlace, WindowFrames } from '../windows/WindowFrames';
import type { FieldDescription } from './messages';

/** In which frames of a guest the person is, and where in the window something in a frame lies. */
export class GuestPlaces {
  /** The frame that has the keyboard; undefined for the page itself. */
  keyboard: FramePlace | undefined;
  /** The frame in which the person chooses something. */
  field: FramePlace | undefined;
  /** Where the view lies in the window's page. */
  view = { left: 0, top: 0 };

  constructor(
    private readonly frames: () => Promise<WindowFrames<GuestReport> | undefined>,
    private readonly zoomFactor: () => number,
  ) {}

  async #inView(place: FramePlace, left: number, top: number) {
    const position = await (await this.frames())?.positionInWindow(place, left, top);
    const { x, y } = position ?? { x: left, y: top };
    return { x: x * this.zoomFactor(), y: y * this.zoomFactor() };
  }

  async boxInView(place: FramePlace, { x, y, width, height }: FieldDescription['box']) {
    const zoom = this.zoomFactor();
    return { ...(await this.#inView(place, x, y)), width: width * zoom, height: height * zoom };
  }

  async inWindow(place: FramePlace, left: number, top: number) {
    const { x, y } = await this.#inView(place, left, top);
    return { x: x + this.view.left, y: y + this.view.top };
  }
}
