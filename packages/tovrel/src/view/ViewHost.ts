import type { FrameRecord } from '../core/frame/FrameRecord';
import type { WebGLRenderer } from '../core/renderer/WebGLRenderer';
import type { Scene } from '../core/scene';
import type { ViewCamera } from './camera/ViewCamera';

/** What the parts of a view that answer the pointer need of it. */
export interface ViewHost {
  readonly canvas: HTMLCanvasElement;
  readonly scene: Scene;
  readonly renderer: WebGLRenderer;
  readonly camera: ViewCamera;
  /** In CSS pixels. */
  size: { width: number; height: number };
  lastFrame: FrameRecord | null;
  /** Draws again. */
  invalidate(): void;
  /** Looks at the hover again, and draws if that changes the picture. */
  requestFrame(): void;
  /** A handler of the page ran: things may stand elsewhere. */
  sceneMayHaveMoved(): void;
}
