/*
 * Runs the handover against a plain object as storage and a fake `track` that provides each domain
 * object at once. `handOver` performs one start of the window and returns what reached `setMode`
 * and `setFavorite`. The same `stored` object is passed to a second run, so the flags written by
 * the first decide what the second still does.
 */
import type { PluginSdk } from '@vorn/kernel';
import { autoApproveObject } from '@vorn/plugin-chat/contracts';
import { expect, test, vi } from 'vitest';
import { handOverLegacyChatSettings } from './handOverLegacyChatSettings';

/**
 * The second entry has no modelID and the third is no record, so both are dropped. The first is
 * already a favourite in the faked state, which leaves model 2 as the one to be set.
 */
const FAVORITES = [{ providerID: 'a', modelID: '1' }, { providerID: 'a' }, 'x', { providerID: 'a', modelID: '2' }];

async function handOver(stored: Record<string, string>, setMode = vi.fn(async () => {})) {
  const calls: unknown[] = [];
  const setFavorite = async (input: unknown) => void calls.push(input);
  const state = { preferences: { favorites: [{ aiProviderId: 'a', modelId: '1' }] } };
  const track = (object: unknown, { added }: { added: (handle: unknown) => void }) =>
    added({ methods: object === autoApproveObject ? { setMode } : { setFavorite }, getState: () => state });
  const storage = {
    getItem: (key: string) => stored[key] ?? null,
    setItem: (key: string, value: string) => void (stored[key] = value),
  };
  handOverLegacyChatSettings({ domainObjects: { track } } as unknown as PluginSdk, storage);
  // The handover returns before its promises settle. A timer fires after the pending promise
  // callbacks, so the flags are written by then.
  await new Promise((resolve) => setTimeout(resolve));
  return { modes: setMode.mock.calls.flat(), favorites: calls };
}

test('old settings are taken over once', async () => {
  const stored = { 'vorn-ui:auto-approve': 'true', 'vorn-ui.model-favorites:v1': JSON.stringify(FAVORITES) };
  expect(await handOver(stored)).toEqual({
    modes: [{ mode: 'auto' }],
    favorites: [{ aiProviderId: 'a', modelId: '2', favorite: true }],
  });
  expect(await handOver(stored)).toEqual({ modes: [], favorites: [] });
});

test('what failed is tried again, and damaged favourites count as none', async () => {
  const stored = { 'vorn-ui:auto-approve': 'false', 'vorn-ui.model-favorites:v1': '[{' };
  // A refused `setMode` must leave the flag unset, or the second run would report no mode.
  const refuse = vi.fn(() => Promise.reject(new Error('no')));
  await handOver(stored, refuse);
  expect(await handOver(stored)).toEqual({ modes: [{ mode: 'manual' }], favorites: [] });
});
