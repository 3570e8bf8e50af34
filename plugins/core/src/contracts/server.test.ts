import { kernelServicePoint, kernelServicesObject } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { testHost } from '@vorn/kernel/testing';
import { expect, test } from 'vitest';
import { corePlugin } from './manifest';
import { SERVER_SERVICE_KEY } from './server';

test('the agent server starts only once the terms are accepted', async () => {
  const kernel = createMainKernel({
    registrations: [
      {
        ...corePlugin,
        source: 'bundled',
        entry: {
          register(sdk) {
            // `start` resolves at once, so the status depends on the kernel and the condition
            // alone.
            sdk.extensions.implement(kernelServicePoint, 'server', { start: async () => {} });
          },
        },
      },
    ],
    host: testHost,
  });
  const status = () =>
    kernel.kernelSdk.domainObjects.get(kernelServicesObject)?.getState().services[SERVER_SERVICE_KEY]?.status;

  await kernel.start();
  expect(status()).toBe('idle');

  kernel.sdkFor('vorn.core').context.set('termsAccepted', true);
  // Setting the key does not wait for the service to start, so the status is polled.
  await expect.poll(status).toBe('ready');
  await kernel.stop();
  expect(status()).not.toBe('ready');
});
