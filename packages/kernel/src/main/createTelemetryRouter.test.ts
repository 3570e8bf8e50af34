/*
 * Checks the way of an event from a plugin's `track` call to the sinks, with one sink that throws
 * and one that records. Consent is provided by the test itself and withdrawn halfway, so the same
 * two calls run once with and once without permission.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { kernelDataCollectionObject } from '../builtin/identity';
import { kernelTelemetryObject, kernelTelemetrySinkPoint, type TelemetryRecord } from '../builtin/telemetry';
import type { PluginSdk } from '../sdk/types';
import { createTestKernel } from './testing/createTestKernel';

// However slowly the plugins start, nothing is logged of it.
beforeAll(() => void vi.useFakeTimers({ toFake: ['performance'] }));

/**
 * The plugin id and the contribution id together form the key in the log, such as "a.broken/sink".
 */
const sink = (id: string, deliver: (record: TelemetryRecord) => void) => ({
  id,
  contributes: { 'kernel/telemetry-sink': [{ id: 'sink' }] },
  register: ({ extensions }: PluginSdk) => void extensions.implement(kernelTelemetrySinkPoint, 'sink', { deliver }),
});

it('sends what a plugin declared and the user allows, to every sink', async () => {
  const deliver = vi.fn();
  const broken = () => {
    throw new Error('No.');
  };
  const { kernel, log } = createTestKernel([
    { id: 'a.board', contributes: { 'kernel/telemetry-event': [{ id: 'opened', name: 'Board Opened' }] } },
    { id: 'a.other' },
    sink('a.broken', broken),
    sink('a.sink', deliver),
  ]);
  const consent = kernel.kernelSdk.domainObjects.provide(kernelDataCollectionObject, () => ({
    initialState: { choice: true, allowed: true, installationId: 'i', environment: 'stable' },
    methods: { setChoice: () => {} },
  }));
  await kernel.start();
  // Goes through the plugin's own SDK, since the router takes the caller's id from there and not
  // from the arguments.
  const track = (pluginId: string) =>
    kernel.sdkFor(pluginId).domainObjects.get(kernelTelemetryObject)?.methods.track({ event: 'opened' });

  await track('a.board');
  await track('a.other');
  consent.update((state) => ({ ...state, allowed: false }));
  await track('a.board');
  await track('a.other');

  expect(deliver).toHaveBeenCalledExactlyOnceWith({
    name: 'Board Opened',
    key: 'a.board/opened',
    pluginId: 'a.board',
    data: {},
    identity: { primary: null, linked: [] },
    installationId: 'i',
    environment: 'stable',
    timestamp: expect.any(Number),
  });
  // Only the first round logs. Without consent the router returns before it looks up the name, so
  // the second call of "a.other" adds no warning.
  expect(log).toEqual([
    'Telemetry sink "a.broken/sink" failed',
    'Telemetry event "a.other/opened" is not declared; dropped.',
  ]);
});
