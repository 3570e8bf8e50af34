import { checkNumber, checkOptions, throwTovrelError, TovrelError } from '../../core/checks';
import { pendingLazyLoads } from '../../core/lazyModule';
import type { View } from '../../view/View';
import { MOST_SAMPLES, type ViewRefinement } from '../../view/ViewRefinement';
import type { LabelLayer } from '../labels/LabelLayer';
import { imageFactor } from './imageFactor';
import { paintLabels } from './paintLabels';

export interface ImageOptions {
  /** Times the size of the canvas. */
  scale?: number;
  /** Of the image, in pixels. One of them is enough. */
  width?: number;
  height?: number;
  /** How many pictures it is the average of: more are smoother. */
  samples?: number;
  type?: string;
  /** For types that lose detail, from 0 to 1. */
  quality?: number;
  labels?: boolean;
}

export interface ImageSource {
  isDisposed(): boolean;
  /** Draws now, with everything that must be compiled first. */
  draw(): void;
  /** The canvas gets so many times its pixels. */
  setScale(factor: number): void;
  refinement: ViewRefinement;
  labels(): LabelLayer | null;
}

const OWNER = 'View';
const IMAGE_OPTIONS = ['scale', 'width', 'height', 'samples', 'type', 'quality', 'labels'];
/** What came late may want something else that is fetched. */
const MOST_WAITS = 4;

/** A file with what a view shows. */
export async function makeImage(view: View, source: ImageSource, options: ImageOptions): Promise<Blob> {
  const { canvas, renderer } = view;
  checkOptions(`${OWNER} toImage`, options, IMAGE_OPTIONS);
  const samples = Math.round(checkNumber(OWNER, 'toImage samples', options.samples ?? 1, 1, MOST_SAMPLES));
  const take = () => {
    if (samples > 1) source.refinement.drawAll(samples);
    return capture(canvas, source, options);
  };
  for (let waits = 0; ; waits++) {
    requirePicture(view, source);
    source.draw();
    if (samples > 1) source.refinement.prepare();
    const loads = pendingLazyLoads();
    if (!loads || waits === MOST_WAITS) break;
    await loads;
  }
  const { pixelRatio, largestPicture: largest } = renderer;
  const size = { width: view.width * pixelRatio, height: view.height * pixelRatio };
  const factor = imageFactor(options, { canvas, ...size, largest }, view);
  // Nothing waits from here to the capture: a canvas loses its picture when the page is painted.
  if (factor === 1) return take();
  const { width, height } = canvas.style;
  Object.assign(canvas.style, { width: `${view.width}px`, height: `${view.height}px` });
  try {
    source.setScale(factor);
    source.draw();
    return take();
  } finally {
    source.setScale(1);
    Object.assign(canvas.style, { width, height });
    // The page may be painted next, and a canvas is emptied when its size is set.
    source.draw();
  }
}

function requirePicture({ renderer }: View, source: ImageSource): void {
  if (source.isDisposed()) throwTovrelError(OWNER, 'toImage() needs a view that is not disposed');
  if (renderer.context.lost) throwTovrelError(OWNER, 'toImage() has no picture: the WebGL context is lost');
}

/** The pixels are taken at once; only the encoding takes its time. */
function capture(
  canvas: HTMLCanvasElement,
  source: ImageSource,
  { type = 'image/png', quality, labels = true }: ImageOptions,
): Promise<Blob> {
  const layer = labels ? source.labels() : null;
  const picture = layer && layer.shown.length > 0 ? copyWithLabels(canvas, layer) : canvas;
  return new Promise((resolve, reject) => {
    const done = (blob: Blob | null) =>
      blob ? resolve(blob) : reject(new TovrelError(`${OWNER}: toImage() couldn't encode '${type}'`));
    picture.toBlob(done, type, quality);
  });
}

function copyWithLabels(canvas: HTMLCanvasElement, layer: LabelLayer): HTMLCanvasElement {
  const copy = document.createElement('canvas');
  copy.width = canvas.width;
  copy.height = canvas.height;
  const context = copy.getContext('2d')!;
  context.drawImage(canvas, 0, 0);
  paintLabels(context, canvas, layer);
  return copy;
}
