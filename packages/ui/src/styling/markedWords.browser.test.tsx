/*
 * Checks marked text by what the browser really paints: the contrast of selected and found words
 * in each app theme, light and dark, and that a selection around a frame leaves its picture
 * unchanged.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../styles.css';
import { applyTheme } from '../appearance/applyTheme';
import { appThemes, contrastRatio, defaultAppearance } from '../themes';

const grounds = ['background', 'pane-raised', 'popover', 'sidebar', 'line-added', 'line-removed'];
const pixel = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;

/** What is seen of colours that lie on each other, the lowest first. */
function seen(...names: string[]): string {
  // Painting on one pixel lets the canvas blend translucent colours. The first must be opaque, or
  // the pixel of the call before shows through.
  for (const name of names) {
    // The body's computed colour resolves the variable, which a canvas cannot do itself.
    document.body.style.color = `var(--${name})`;
    pixel.fillStyle = getComputedStyle(document.body).color;
    pixel.fillRect(0, 0, 1, 1);
  }
  const parts = Array.from(pixel.getImageData(0, 0, 1, 1).data.slice(0, 3));
  return `#${parts.map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}

test.each(appThemes.flatMap(({ id }) => [[id, 'light'] as const, [id, 'dark'] as const]))(
  'selected and found words can be read in %s %s',
  (themeId, mode) => {
    applyTheme({ ...defaultAppearance, themeId }, mode);
    const text = seen('text-marked');
    const fills = ['selected-fill', 'found-fill'].flatMap((fill) => grounds.map((ground) => [ground, fill]));
    // Written as a negation so that NaN fails too. Comparing with an empty list names the failing
    // pairs.
    expect(fills.filter((fill) => !(contrastRatio(text, seen(...fill)) >= 4.5))).toEqual([]);
    expect(contrastRatio(seen('background'), seen('info'))).toBeGreaterThanOrEqual(4.5);
  },
);

test('a terminal or notebook looks the same while the words around it are selected', async () => {
  const frame = document.createElement('iframe');
  frame.className = 'm-4 block';
  document.body.replaceChildren('Changes', frame, 'Files');
  const before = await page.screenshot({ element: frame, save: false });
  getSelection()?.selectAllChildren(document.body);
  expect(await page.screenshot({ element: frame, save: false })).toBe(before);
});
