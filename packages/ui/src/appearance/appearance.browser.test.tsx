/*
 * Checks in a real browser that the script of the page's head and the theme runtime agree on what
 * they show and store. The first group fills localStorage, runs the script and reads the root
 * element and the style element. The second group starts or connects a runtime on the same page
 * and follows what it applies, saves and tells its listeners. Both work on one document and one
 * storage, so each test depends on the reset before it.
 */
import { cdp } from 'vitest/browser';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { defaultAppearance, themeBootTables, themeStylesheet, type ThemeMode } from '../themes';
import { pageHead } from './pageHead';
import { createWindowTheme } from './windowTheme';

const root = document.documentElement;
const variable = (name: string) => root.style.getPropertyValue(name);
const stylesheet = () => document.getElementById('app-theme')?.textContent;

/**
 * The emulation goes through the browser's debugging protocol, so matchMedia and its change events
 * answer as if the system itself had switched.
 */
const setSystemScheme = (value: 'light' | 'dark') =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });

// What a test leaves on the document, in storage or in the emulated scheme outlives it, so all
// three are put back here.
beforeEach(async () => {
  localStorage.clear();
  document.getElementById('app-theme')?.remove();
  root.removeAttribute('style');
  root.removeAttribute('data-theme');
  await setSystemScheme('light');
});

afterEach(() => vi.restoreAllMocks());

/** Runs the script of the page's head the way the page does. */
function boot(): void {
  const script = document.createElement('script');
  script.textContent = pageHead().script;
  // An inline script runs while it is being appended, so it can be removed on the next line.
  document.head.append(script);
  script.remove();
}

describe('the page before the interface exists', () => {
  const { themes, accents } = themeBootTables();

  test('shows the default theme in dark when nothing is stored', () => {
    boot();
    expect(root.dataset['theme']).toBe('dark');
    expect(root.style.colorScheme).toBe('dark');
    expect(stylesheet()).toBe(themes['vorn']);
    // Without stored values the script sets neither variable, so the stylesheet's own values hold.
    expect(variable('--shell-glass-opacity')).toBe('');
    expect(variable('--app-ui-text-size')).toBe('');
  });

  // Theme and accent are looked up separately: an unknown theme falls back to the default and
  // keeps its accent. 'toString' exists on every plain object by inheritance, so it must not pass
  // for an accent. Broken JSON leaves the default.
  test.each([
    ['{"themeId":"nord","accentId":"red"}', `${themes['nord']}${accents['red']}`],
    ['{"themeId":"gone","accentId":"red"}', `${themes['vorn']}${accents['red']}`],
    ['{"themeId":"nord","accentId":"toString"}', themes['nord']],
    ['{"themeId":', themes['vorn']],
  ])('theme and accent %s', (stored, text) => {
    localStorage.setItem('appTheme:v1', stored);
    boot();
    expect(stylesheet()).toBe(text);
  });

  // 20 is cut to the maximum of 18, 15.5 is rounded to 16, and a missing size or a string gets its
  // default. An array or broken JSON sets nothing.
  test.each([
    ['{"ui":20}', '18px', '14px'],
    ['{"ui":"15","chat":15.5}', '13px', '16px'],
    ['[15,16]', '', ''],
    ['{', '', ''],
  ])('text sizes %s', (stored, ui, chat) => {
    localStorage.setItem('textSize:v1', stored);
    boot();
    expect([variable('--app-ui-text-size'), variable('--app-chat-text-size')]).toEqual([ui, chat]);
  });

  test('follows the system only when told to', () => {
    localStorage.setItem('theme:v1', 'system');
    localStorage.setItem('sidebar-vibrancy:v1', 'false');
    boot();
    expect(root.hasAttribute('data-theme')).toBe(false);
    expect(variable('--shell-glass-opacity')).toBe('100%');
  });
});

describe('the theme of a window', () => {
  const update = () => Promise.resolve();
  const nordLight = { ...defaultAppearance, source: 'light', themeId: 'nord' } as const;
  const cacheNordLight = () => {
    localStorage.setItem('theme:v1', 'light');
    localStorage.setItem('appTheme:v1', '{"themeId":"nord","accentId":"theme"}');
  };

  test('takes over the colours that the page began with and leaves a copy for the next launch', () => {
    boot();
    const stop = createWindowTheme({ ...nordLight, sidebarVibrancy: false }).start(() => {});
    // The script has already made the element, and a second one with the same id would leave two
    // sets of colours in the page.
    expect(document.querySelectorAll('#app-theme')).toHaveLength(1);
    expect(stylesheet()).toBe(themeStylesheet(nordLight));
    expect(root.hasAttribute('data-theme')).toBe(false);
    expect(Object.fromEntries(Object.entries(localStorage))).toEqual({
      'theme:v1': 'light',
      'appTheme:v1': '{"themeId":"nord","accentId":"theme"}',
      'sidebar-vibrancy:v1': 'false',
      'textSize:v1': '{"ui":13,"chat":14}',
    });
    stop();
  });

  test('an appearance that only this page knew is offered once, and never over a saved one', () => {
    cacheNordLight();
    const save = vi.fn(update);
    createWindowTheme().connect(defaultAppearance, save);
    // Only theme and accent were cached; the other fields of the offer come from the defaults.
    expect(save.mock.calls).toEqual([[nordLight]]);
    cacheNordLight();
    createWindowTheme().connect(defaultAppearance, save);
    expect(save).toHaveBeenCalledTimes(1);

    // With storage emptied, nothing there tells of the earlier offer. The saved accent has to be
    // what holds this one back.
    localStorage.clear();
    cacheNordLight();
    createWindowTheme().connect({ ...defaultAppearance, accentId: 'blue' }, save);
    expect(save).toHaveBeenCalledTimes(1);
  });

  test('follows the system, and the new colours stand before anyone hears of them', async () => {
    const heard: [ThemeMode, string | undefined][] = [];
    const runtime = createWindowTheme({ ...defaultAppearance, source: 'system', accentId: 'gone' });
    // The attribute is read at the moment of the call, so a listener that is told before the
    // colours are set would record the old value.
    const stop = runtime.start(({ mode }) => heard.push([mode, root.dataset['theme']]));
    await setSystemScheme('dark');
    await vi.waitFor(() => expect(heard).toHaveLength(2));
    stop();
    // After stop, this change must add no third entry.
    await setSystemScheme('light');
    expect(heard).toEqual([
      ['light', undefined],
      ['dark', 'dark'],
    ]);
    // An accent that this build does not know stays in the preferences as it was.
    expect(runtime.theme().accentId).toBe('gone');
  });

  test('works without storage', () => {
    // Both spies sit on the prototype, because localStorage takes its methods from there.
    vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
      throw new Error('no storage');
    });
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new Error('no storage');
    });
    const save = vi.fn(update);
    const runtime = createWindowTheme();
    runtime.connect(nordLight, save);
    expect(save).not.toHaveBeenCalled();
    expect(stylesheet()).toBe(themeStylesheet(nordLight));
  });
});
