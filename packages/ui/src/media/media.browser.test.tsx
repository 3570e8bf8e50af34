/*
 * Checks the diagrams and the viewer in a real browser, since what they do rests on layout, image
 * loading, focus and the canvas. Tests that render poll for their results, because drawings and
 * pictures arrive after the first render, while the helpers for export, file names and attributes
 * are called directly. The expected zoom levels follow from the fixed frame around the viewer and
 * the sizes of the generated pictures.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MarkdownView } from '@vorn/ui/markdown';
import { MediaViewer, MermaidDiagram, mermaidMarkdownComponents, type ViewerItem } from '@vorn/ui/media';
import { useState } from 'react';
import { applyTheme } from '../appearance/applyTheme';
import { defaultAppearance } from '../themes';
import { dataUrlToBlob, fileSlug, imageDownloadName } from './viewer/downloads';
import { prepareSvgForExport, rasterScale } from './viewer/exportSvg';
import { sanitizeDiagramSvgAttribute } from './diagrams/sanitizeDiagramSvgAttribute';
import '../styles.css';

// The first test switches to dark, so the theme has to be set again before each one.
beforeEach(() => applyTheme(defaultAppearance, 'light'));

/**
 * A picture of a known size that needs no server. The encoding keeps the quotes and angle brackets
 * of the markup out of the address.
 */
const picture = (width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`)}`;

const drawings = (container: Element) => container.querySelectorAll('[data-qa-id="mermaid-diagram"] svg[id]');

test('a diagram is drawn in the colours of the theme and holds no variable; one with an error shows it above its source', async () => {
  // Collects what onReady hands over: one drawing at first, a second one after the switch to dark.
  const ready: SVGSVGElement[] = [];
  const { container, rerender } = await render(
    <MermaidDiagram code={'pie\n "Cats" : 2\n "Dogs" : 3'} onReady={(drawing) => void ready.push(drawing)} />,
  );
  await expect.poll(() => ready.length).toBe(1);
  applyTheme(defaultAppearance, 'dark');
  await expect.poll(() => ready.length).toBe(2);
  // Both are exported on the same ground, so the ground cannot be what makes the two texts differ.
  const [light, dark] = ready.map((drawing) => prepareSvgForExport(drawing, { background: '#ffffff' }).text);
  expect(light).not.toBe(dark);
  // In a file away from the page, a variable would have nothing to give it a value.
  expect(dark).not.toMatch(/var\(|color-mix\(/);
  // The export writes the width as a plain number; a width of 100% would not match here.
  expect(dark).toMatch(/<svg[^>]* width="\d+"/);

  await rerender(<MermaidDiagram code={'flowchart LR\n A --> --> ]'} />);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not render this Mermaid diagram');
  expect(container.textContent).toContain('A --> --> ]');
});

test('a fenced diagram in a markdown text stands without a code block, others keep theirs', async () => {
  const text = '```mermaid\nflowchart LR\n A --> B\n```\n\n```js\n1\n```\n';
  const { container } = await render(<MarkdownView text={text} extensions={[mermaidMarkdownComponents]} />);
  await expect.poll(() => drawings(container).length).toBe(1);
  // Its text stands there until then, and goes a moment later.
  await expect.poll(() => container.querySelectorAll('pre').length).toBe(1);
  expect(container.querySelectorAll('pre > code.language-js')).toHaveLength(1);
});

// Among the styles, the background and the url go, and one of the two custom properties stays. A
// reference into the same document is kept and one to another address is dropped. The spelling
// with a CSS escape goes as well, although it would read as a local reference.
test.each([
  ['style', 'fill: red; background: blue; stroke: url (x)', 'fill: red;'],
  ['style', '--_pi1: #fff; --other: 1px', '--_pi1: #fff;'],
  ['fill', 'url(#a-b)', 'url(#a-b)'],
  ['fill', 'url(https://x)', undefined],
  ['stroke', 'u\\72l(#a)', undefined],
  ['d', 'M0,0', 'M0,0'],
])('of a drawing’s %s="%s" stays %s', (attrName, attrValue, kept) => {
  const attribute = { attrName, attrValue, keepAttr: true };
  // The function changes the object it is given and signals a removal through keepAttr, so
  // undefined stands for a dropped attribute.
  sanitizeDiagramSvgAttribute(document.body, attribute);
  expect(attribute.keepAttr ? attribute.attrValue : undefined).toBe(kept);
});

/**
 * MediaViewer leaves the index to its caller, so this holds it, beginning with the second item.
 * The frame's size decides the fit: a picture 1200 wide shows at 50%, which is 600 of the 648
 * pixels.
 */
function Viewer({ items }: { items: ViewerItem[] }) {
  const [index, setIndex] = useState(1);
  return (
    <div style={{ width: 648, height: 584, display: 'flex' }}>
      <MediaViewer items={items} index={index} onIndexChange={setIndex} className="flex-1" />
    </div>
  );
}

test('the keys step through all items and zoom; each item begins fitted', async () => {
  const items: ViewerItem[] = [
    { kind: 'image', id: 'a', src: picture(100, 100), alt: 'small' },
    { kind: 'image', id: 'b', src: picture(1200, 600), filename: 'large.png' },
    { kind: 'custom', id: 'c', title: 'page', content: 'words' },
    { kind: 'image', id: 'd', src: 'data:image/png;base64,AAAA', alt: 'broken' },
  ];
  const { container } = await render(<Viewer items={items} />);
  const shown = () => container.querySelector('header')?.textContent;
  // The header's text runs together: the title, 2 / 4, 50% and the label 1:1 of the button for the
  // actual size.
  await expect.poll(shown).toBe('large.png2 / 450%1:1');
  await expect.element(page.getByRole('button', { name: 'Fit to window' })).toHaveAttribute('data-disabled');
  // The key handler sits on this element, which has a tabIndex of -1 and so takes focus from code.
  container.querySelector<HTMLElement>('[data-qa-id=media-viewer] > div')?.focus();
  await userEvent.keyboard('=');
  // One step is a factor of 1.25: 0.5 becomes 0.625, which rounds to 63%.
  await expect.poll(shown).toContain('63%');
  await userEvent.keyboard('{Control>}={/Control}0');
  await expect.poll(shown).toContain('50%');
  await userEvent.keyboard('{ArrowLeft}');
  // Not enlarged to fill the frame: a picture is fitted at 100% at most.
  await expect.poll(shown).toBe('small1 / 4100%1:1');
  // From the first item the step back wraps around to the fourth.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(page.getByText("Couldn't show broken")).toBeVisible();
  await userEvent.keyboard('{ArrowLeft}');
  // An item with content of its own has no zoom tools, so neither a level nor 1:1 follows the
  // counter.
  await expect.poll(shown).toBe('page3 / 4');
});

test('a picture that is read while its program still writes it shows once that is done', async () => {
  const view = (src: string) => (
    <MediaViewer items={[{ kind: 'image', id: 'a', src, alt: 'plot' }]} index={0} onIndexChange={() => {}} />
  );
  const { rerender } = await render(view('data:image/png;base64,AAAA'));
  await expect.element(page.getByText("Couldn't show plot")).toBeVisible();
  // The id stays the same and only the address changes, which must be enough to drop the failure.
  await rerender(view(picture(100, 100)));
  await expect.element(page.getByRole('img', { name: 'plot' })).toBeVisible();
});

test('a double click zooms around the pointer and back', async () => {
  const { container } = await render(
    <Viewer items={[1, 2].map((id) => ({ kind: 'image', id: `${id}`, src: picture(1200, 600) }))} />,
  );
  const stage = container.querySelector<HTMLElement>('[data-qa-id=media-lightbox-stage]');
  const level = () => container.querySelector('[data-qa-id=media-lightbox-zoom-level]')?.textContent;
  const place = () => container.querySelector('[data-qa-id=media-lightbox-content]')?.getBoundingClientRect();
  await expect.poll(level).toBe('50%');
  const left = stage?.getBoundingClientRect().left ?? 0;
  // The share of the picture's width that lies left of the pointer. At 50% the picture starts 24
  // pixels into the stage, so 124 gives 100 / 600, a sixth; at 100% it must still be a sixth.
  const under = () => (left + 124 - (place()?.left ?? 0)) / (place()?.width ?? 1);
  const before = under();
  if (stage) await userEvent.dblClick(stage, { position: { x: 124, y: 274 } });
  await expect.poll(level).toBe('100%');
  expect(under()).toBeCloseTo(before, 2);
  if (stage) await userEvent.dblClick(stage);
  await expect.poll(level).toBe('50%');
});

test('a picture of a drawing stays within what a canvas can hold', () => {
  // The longer side decides: 16384 / 20000.
  expect(rasterScale({ width: 20_000, height: 100 }, 2)).toBeCloseTo(0.8192);
  // The area decides: the square root of 100 million / 64 million. The sides alone would allow
  // 2.048.
  expect(rasterScale({ width: 8000, height: 8000 }, 2)).toBe(1.25);
  expect(rasterScale({ width: 800, height: 600 }, 2)).toBe(2);
});

test('files are named after what they show, and a broken address says so', async () => {
  expect(fileSlug('  Sequence diagram! ')).toBe('sequence-diagram');
  // Nothing usable is left of this label, so the fallback is taken.
  expect(fileSlug('…', 'diagram')).toBe('diagram');
  // Months count from zero here, so 11 comes out as 12 in the name.
  const now = new Date(2026, 11, 4, 9, 5, 7);
  expect(imageDownloadName({ src: 'data:image/webp;base64,AA' }, now)).toBe('image-20261204-090507.webp');
  expect(await dataUrlToBlob('data:,a%20b').text()).toBe('a b');
  expect(() => dataUrlToBlob('data:text/plain')).toThrow('Not a data URL.');
  // The last escape is cut short, which decodeURIComponent refuses with an error of its own.
  expect(() => dataUrlToBlob('data:,%E0%A4%A')).toThrow('Malformed data URL.');
});
