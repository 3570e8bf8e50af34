/*
 * Runs `convertEarlierPresets` on a small stored state and checks which presets and which default
 * come out.
 */
import { expect, test } from 'vitest';
import { convertEarlierPresets } from './importEarlierPresets';

const preset = (id: string, type: string) => ({
  id,
  name: id,
  template: {
    arrangement: 'tiles',
    slots: [{ id: 'slot', type }],
    groups: [{ id: 'group', tabs: ['slot'], activePaneId: 'slot', width: 400, pinned: false }],
  },
});

test('a preset with a pane that there is no longer is left out, and is the default no more', () => {
  // `browser` has no entry in `PANE_KINDS`, so `b` fails the check and takes the default with it;
  // the bare string has no id.
  const state = { presets: [preset('a', 'chat'), preset('b', 'browser'), 'damaged'], defaultPresetId: 'b' };
  const { presets, defaultPresetId } = convertEarlierPresets({ version: 1, state });
  expect(presets.map(({ id, template }) => [id, template.slots[0]?.kind])).toEqual([['a', 'vorn.chat/agent']]);
  expect(defaultPresetId).toBeNull();
});
