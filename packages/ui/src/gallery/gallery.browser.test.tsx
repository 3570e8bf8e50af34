/*
 * Renders the whole gallery in a real browser and checks what only layout and focus can show. Text
 * must fit at a large text size in each theme and mode, a very long list must keep few rows in the
 * page, and Tab must reach the controls. The helpers read the live document through `data-slot`
 * attributes, so a component that drops or renames its slot silently leaves the check.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { paceEndlessAnimations } from '../motion/paceEndlessAnimations';
import { appThemes } from '../themes';
import { Gallery } from './Gallery';
import '../styles.css';

const slots = (name: string) => [...document.querySelectorAll<HTMLElement>(`[data-slot=${name}]`)];

/** Controls whose words do not fit, and all that reaches over the right edge. */
function cutElements(): string[] {
  // A range around the contents measures the words themselves, even where the element clips them.
  // One pixel is allowed for rounding: words ending at 200.6 in an element ending at 200 pass, at
  // 201.5 they are reported.
  const isCut = (element: HTMLElement) => {
    const words = document.createRange();
    words.selectNodeContents(element);
    return words.getBoundingClientRect().right > element.getBoundingClientRect().right + 1;
  };
  const isOutside = (element: HTMLElement) => element.getBoundingClientRect().right > window.innerWidth;
  return ['button', 'badge', 'tabs-trigger', 'toggle-group-item', 'select-trigger', 'alert', 'settings-row']
    .flatMap(slots)
    .filter((element) => isCut(element) || isOutside(element))
    .map((element) => `${element.dataset['slot']}: ${element.textContent}`);
}

// As in the program's windows: its spinners would have the page drawn sixty times a second.
paceEndlessAnimations();

beforeEach(() => page.viewport(1280, 900));

test.each(appThemes)(
  'in the theme $name nothing is cut at twice the text size in a narrow window',
  async ({ name, variants }) => {
    // Proves that the theme and mode have taken effect; without it the measurements could pass on
    // the colors of another one.
    const expectColors = (mode: 'light' | 'dark') =>
      expect(getComputedStyle(document.documentElement).getPropertyValue('--border')).toBe(
        variants[mode].tokens['border'],
      );
    await render(<Gallery />);
    await page.viewport(600, 900);
    await page.getByRole('combobox', { name: 'Theme' }).click();
    await page.getByRole('option', { name, exact: true }).click();
    for (const property of ['--app-ui-text-size', '--app-chat-text-size']) {
      document.documentElement.style.setProperty(property, '26px');
    }
    expectColors('light');
    expect(cutElements()).toEqual([]);
    await page.getByRole('switch', { name: 'Dark' }).click();
    expectColors('dark');
    expect(cutElements()).toEqual([]);
  },
);

test('a list of 100,000 rows draws few of them, also at its end', async () => {
  await render(<Gallery />);
  const [list] = slots('virtual-list');
  const rows = () => list?.querySelectorAll('[role=listitem]').length ?? 0;
  // Keeps the upper bound honest: a missing or empty list would count 0 rows and pass it.
  expect(rows()).toBeGreaterThan(8);
  expect(rows()).toBeLessThan(60);
  list?.scrollTo({ top: list.scrollHeight });
  await expect.element(page.getByText('Commit 100,000')).toBeInTheDocument();
  expect(rows()).toBeLessThan(60);
});

test('the Tab key reaches every control', async () => {
  await render(<Gallery />);
  // Of the choices of one question only the first: arrow keys go on from there.
  const isReachable = (element: HTMLElement) =>
    element.tabIndex >= 0 &&
    element.checkVisibility() &&
    !element.matches(':disabled, [data-disabled], label ~ label input, [inert] *');
  const controls = [...document.querySelectorAll<HTMLElement>('button, input, [role=slider], a')].filter(isReachable);
  const reached = new Set<Element | null>();
  // Tabs until focus lands on an element seen before. The body looks it up before the loop's last
  // clause adds it; the other way round, the first Tab would already end the loop.
  for (let isNew = true; isNew; reached.add(document.activeElement)) {
    await userEvent.tab();
    isNew = !reached.has(document.activeElement);
  }
  expect(controls.filter((control) => !reached.has(control)).map((control) => control.outerHTML.slice(0, 120))).toEqual(
    [],
  );
});
