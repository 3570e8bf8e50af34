/*
 * Checks which preferred model textGenerator passes on, depending on whether the models are known
 * and whether the preferred one is among them.
 */
import { LOCAL_SERVER_PROVIDER_ID } from '@vorn/plugin-core/contracts';
import { expect, test } from 'vitest';
import { textGenerator } from './gitTexts';

test.each([
  ['that is there', 'acme', true, true],
  ['whose provider was removed', 'gone', true, false],
  ['while nobody knows the models yet', 'gone', false, true],
  ['that is local, and whose server is off', LOCAL_SERVER_PROVIDER_ID, true, true],
])('the preferred model %s', (_, aiProviderId, ready, isUsed) => {
  const preferred = { aiProviderId, modelId: 'one' };
  // Only one model is listed, so the "gone" rows differ in nothing but ready.
  const state = { ready, models: { 'acme/one': {} }, preferences: { preferred } };
  const generator = textGenerator({ methods: {} } as never, { getState: () => state } as never);
  expect(generator?.model()).toEqual(isUsed ? preferred : undefined);
});
