/*
 * Runs the appearance provider in the test harness and checks repair, saving and what the system's
 * theme object is told.
 */
import { kernelNativeThemeObject } from '@vorn/kernel';
import { expect, it } from 'vitest';
import { appearanceObject } from '../../contracts';
import { startMainSide } from '../../testing/startMainSide';
import { provideAppearance } from './provideAppearance';

it('repairs what is stored field by field, and keeps the rest of it on a change', async () => {
  // 'auto' is no valid source and 'gone' no known theme, so the defaults step in; a `ui` size of
  // 30 is cut to 18, and the missing `chat` size becomes 14.
  const damaged = { preferences: { source: 'auto', themeId: 'gone', accentId: 'blue', textSizes: { ui: 30 } } };
  const { guest, stored } = await startMainSide({
    stored: { appearance: damaged },
    register: provideAppearance,
  });
  const appearance = guest.get(appearanceObject)!;
  const repaired = {
    source: 'dark',
    themeId: 'vorn',
    accentId: 'blue',
    sidebarVibrancy: true,
    textSizes: { ui: 18, chat: 14 },
  };
  expect(appearance.getState()).toEqual(repaired);
  const changed = { ...repaired, source: 'light' };
  // An unknown theme id doesn't fail the update: it is replaced, here by the 'vorn' already in
  // use.
  expect(await appearance.methods.update({ source: 'light', themeId: 'neither' })).toEqual(changed);
  expect(stored).toEqual({ appearance: { preferences: changed }, 'appearance-damaged': damaged });
});

it('tells the system, also when that comes later', async () => {
  const { main, guest } = await startMainSide({ register: provideAppearance });
  const told: unknown[] = [];
  main.kernelSdk.domainObjects.provide(kernelNativeThemeObject, () => ({
    initialState: { source: 'system', shouldUseDarkColors: false },
    methods: {
      setSource: ({ source }) => void told.push(source),
      setChrome: ({ light }) => void told.push(light.background),
    },
  }));
  await guest.get(appearanceObject)!.methods.update({ source: 'light' });
  // The first pair is sent when the native theme object arrives, the second by the update.
  expect(told).toEqual(['dark', '#ffffff', 'light', '#ffffff']);
});
