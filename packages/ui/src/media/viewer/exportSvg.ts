/*
 * Turns a drawing on the page into a file that stands alone, and that file into a PNG. The size
 * found first is written into the text and later sets the canvas, so both forms have the same
 * proportions apart from rounding.
 */
import type { Size } from './panZoom';

const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';
/**
 * Browsers refuse a canvas that is too large, by its sides or by its area.
 */
const LARGEST_SIDE = 16_384;
const LARGEST_AREA = 100_000_000;

/** A drawing says `width="100%"` where it fills its container: that is no size of its own. */
const lengthOf = (drawing: SVGSVGElement, side: 'width' | 'height') => {
  const text = drawing.getAttribute(side)?.trim() ?? '';
  return /^[\d.]+(px)?$/.test(text) ? Number.parseFloat(text) : 0;
};

/**
 * The drawing's own width and height come first, then its viewBox, then 800 by 600. A width of
 * 100% counts as none, so a viewBox 300 wide gives 300.
 */
export function svgNaturalSize(drawing: SVGSVGElement): Size {
  const { width, height } = drawing.viewBox.baseVal ?? { width: 0, height: 0 };
  return {
    width: lengthOf(drawing, 'width') || width || 800,
    height: lengthOf(drawing, 'height') || height || 600,
  };
}

interface ExportLook {
  background: string;
  /** Rules that the drawing brings along. */
  styles?: string;
}

/** The drawing as a file of its own, on a ground of its own. */
export function prepareSvgForExport(
  drawing: SVGSVGElement,
  { background, styles = '' }: ExportLook,
): { text: string; size: Size } {
  const size = svgNaturalSize(drawing);
  // Works on a copy, so the drawing on the page stays as it is.
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  copy.setAttribute('xmlns', SVG_NAMESPACE);
  copy.setAttribute('width', String(size.width));
  copy.setAttribute('height', String(size.height));
  copy.style.removeProperty('max-width');
  // The ground is placed in the viewBox's units, whose origin need not be 0, or it would miss part
  // of the drawing.
  const { x, y, width, height } = drawing.viewBox.baseVal ?? { x: 0, y: 0, width: 0, height: 0 };
  const ground = document.createElementNS(SVG_NAMESPACE, 'rect');
  const place = { x, y, width: width || size.width, height: height || size.height, fill: background };
  for (const [name, value] of Object.entries(place)) ground.setAttribute(name, String(value));
  const style = document.createElementNS(SVG_NAMESPACE, 'style');
  style.textContent = styles;
  // What comes first is painted first, so the ground lies beneath the rest.
  copy.prepend(...(styles ? [style] : []), ground);
  const text = `<?xml version="1.0" encoding="UTF-8"?>\n${new XMLSerializer().serializeToString(copy)}`;
  return { text, size };
}

/** The largest scale up to the one asked for at which a picture can still be made. */
export function rasterScale({ width, height }: Size, scale: number): number {
  if (width <= 0 || height <= 0) return scale;
  return Math.min(scale, LARGEST_SIDE / width, LARGEST_SIDE / height, Math.sqrt(LARGEST_AREA / (width * height)));
}

export async function rasterizeSvg(text: string, size: Size, scale = 2): Promise<Blob> {
  const url = URL.createObjectURL(new Blob([text], { type: 'image/svg+xml' }));
  try {
    const image = new Image();
    image.src = url;
    // Rejects if the text is no valid picture.
    await image.decode();
    const canvas = document.createElement('canvas');
    const drawnScale = rasterScale(size, scale);
    // A canvas needs at least one pixel: 40000 by 1 is scaled by 0.4096, and its height would
    // round to 0.
    canvas.width = Math.max(1, Math.round(size.width * drawnScale));
    canvas.height = Math.max(1, Math.round(size.height * drawnScale));
    const context = canvas.getContext('2d');
    if (!context) throw new Error('Canvas is unavailable.');
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    if (!blob) throw new Error('Could not encode the PNG.');
    return blob;
  } finally {
    // Runs after a failure too, and not before the picture has been drawn.
    URL.revokeObjectURL(url);
  }
}
