import '@vorn/ui/styles.css';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { buildRegistrations, definePlugin, kernelRootPoint, type MethodImplementations } from '@vorn/kernel';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { KernelProvider } from '@vorn/kernel/react';
import { AppRoot, createRendererKernel } from '@vorn/kernel/window';
import { navigationObject, shellPlugin } from '@vorn/plugin-shell/contracts';
import { Toaster, TooltipProvider } from '@vorn/ui';
import { render } from 'vitest-browser-react';
import { type CondaEnvironment, type CondaJobProgress, condaObject, environmentsPlugin } from '../contracts';
import { EnvironmentsSettings } from '../web/page/EnvironmentsSettings';

type CondaMethods = MethodImplementations<typeof condaObject>;

export const ml: CondaEnvironment = { name: 'ml', prefix: '/envs/ml' };

/** The settings page over an engine that answers at once, and notes what it is asked. */
export async function openEnvironmentsPage(given: Partial<CondaMethods> = {}) {
  const calls: { method: string; input: unknown; at: number }[] = [];
  // What the test gives is spread last, so it wins over these defaults and is recorded like them.
  const methods: Partial<CondaMethods> = {
    listEnvironments: () => [ml],
    listPackages: () => ({ envName: 'ml', packages: [] }),
    prefixOptions: () => ({ envsDirs: ['/envs'], channels: ['defaults'] }),
    findRepodata: () => ({ packages: [], truncated: false }),
    ...given,
  };
  const noted = Object.entries(methods).map(([method, run]) => [
    method,
    (input: unknown) => {
      // Noted before the method runs, so a call that throws is on record too. The time lets a test
      // measure the gap between calls.
      calls.push({ method, input, at: performance.now() });
      return (run as (input: unknown) => unknown)(input);
    },
  ]);
  // Set when the engine registers, which has to happen before a test can use it.
  let tellProgress!: (progress: CondaJobProgress) => void;
  const engine = definePlugin({
    register(sdk) {
      const provider = sdk.domainObjects.provide(condaObject, () => ({
        initialState: { status: 'ready' },
        methods: Object.fromEntries(noted) as CondaMethods,
      }));
      tellProgress = (progress) => provider.emit('job-progress', progress);
    },
  });
  // The chosen environment is part of the window's address.
  const shell = definePlugin({
    register(sdk) {
      const location = { path: '/settings/environments', search: {} };
      const navigation = sdk.domainObjects.provide(navigationObject, () => ({
        initialState: { windows: { main: location } },
        methods: {
          // Replaces the whole location: navigating without a search clears the chosen
          // environment.
          navigate: ({ path, search = {} }: { path: string; search?: Record<string, string> }) =>
            navigation.setState({ windows: { main: { path, search } } }),
        } as never,
      }));
    },
  });
  const plugins = [shellPlugin, environmentsPlugin];
  const { main, transport } = createJoinedKernels([], {
    registrations: buildRegistrations({ 'vorn.environments': engine, 'vorn.shell': shell }, plugins),
  });
  await main.activate();
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    transport: transport.connectRenderer('main'),
    registrations: buildRegistrations({}, plugins),
  });
  await kernel.activate();
  // A query that does not set its own retry asks a failing method twice before the error shows,
  // and both calls are recorded.
  const queries = new QueryClient({ defaultOptions: { queries: { retry: 1 } } });
  kernel.kernelSdk.extensions.add(kernelRootPoint, { id: 'trial' }, () => (
    <KernelProvider kernel={kernel} as="vorn.environments">
      <QueryClientProvider client={queries}>
        <TooltipProvider>
          <div className="h-dvh overflow-y-auto">
            <EnvironmentsSettings />
          </div>
          <Toaster />
        </TooltipProvider>
      </QueryClientProvider>
    </KernelProvider>
  ));
  await render(<AppRoot kernel={kernel} />);
  // The filter runs at each request, so calls made since the last one are included.
  return { tellProgress, callsOf: (method: keyof CondaMethods) => calls.filter((call) => call.method === method) };
}
