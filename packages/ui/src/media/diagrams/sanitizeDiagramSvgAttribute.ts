/** What the drawing library writes into `style`. */
const ALLOWED_PROPERTIES = new Set([
  'color',
  'dominant-baseline',
  'fill',
  'fill-opacity',
  'font-family',
  'font-size',
  'font-style',
  'font-weight',
  'letter-spacing',
  'max-width',
  'mix-blend-mode',
  'opacity',
  'stroke',
  'stroke-dasharray',
  'stroke-dashoffset',
  'stroke-linecap',
  'stroke-linejoin',
  'stroke-opacity',
  'stroke-width',
  'text-align',
  'text-anchor',
  'text-decoration',
  'text-decoration-line',
  'visibility',
]);

const REFERRING_ATTRIBUTES = new Set([
  'fill',
  'stroke',
  'filter',
  'clip-path',
  'mask',
  'marker-start',
  'marker-mid',
  'marker-end',
  'cursor',
]);

const REACHES_OUT = /url\s*\(|\\/i;
/** A reference to another element of the same drawing. */
const INNER_REFERENCE = /^url\((["']?)#[\w-]+\1\)$/;

function allowedStyle(text: string): string {
  const { style } = document.createElement('span');
  style.cssText = text;
  for (const name of Array.from(style)) {
    const value = style.getPropertyValue(name);
    const isAllowed = ALLOWED_PROPERTIES.has(name) || /^--_[a-z]+\d*$/.test(name);
    if (!isAllowed || REACHES_OUT.test(value) || value.includes('@')) style.removeProperty(name);
  }
  return style.cssText;
}

/** Nothing in a drawing loads anything from elsewhere. Every other attribute is left to the sanitizer's own rules. */
export function sanitizeDiagramSvgAttribute(
  _element: Element,
  attribute: { attrName: string; attrValue: string; keepAttr: boolean | undefined },
): void {
  const { attrName, attrValue } = attribute;
  if (attrName === 'style') attribute.attrValue = allowedStyle(attrValue);
  else if (REFERRING_ATTRIBUTES.has(attrName) && REACHES_OUT.test(attrValue) && !INNER_REFERENCE.test(attrValue)) {
    attribute.keepAttr = false;
  }
}
