import { startWebServices } from '@vorn/stand-in-web';
import { afterEach, expect, it, vi } from 'vitest';
import { CrashReporter } from './CrashReporter';

const services: Awaited<ReturnType<typeof startWebServices>>[] = [];
const startViewer = async (port?: number) => {
  const viewer = await startWebServices({ port });
  services.push(viewer);
  return viewer;
};
afterEach(() => {
  vi.useRealTimers();
  for (const service of services.splice(0)) service.close();
});

function createReporter(url: string) {
  let tell: (isAllowed: boolean) => void = () => {};
  const preferences = {
    allowDataCollection: true,
    getInstallationId: () => 'me',
    onDidChangeAllowDataCollection(listener: typeof tell) {
      tell = listener;
      return () => {};
    },
  };
  const allow = (isAllowed: boolean) => {
    preferences.allowDataCollection = isAllowed;
    tell(isAllowed);
  };
  const options = { url, version: '1.2.3', isPackaged: true, preferences, logger: { debug() {} } };
  return { allow, reporter: new CrashReporter(options) };
}

it('reports what failed before the client was there', async () => {
  const viewer = await startViewer();
  const { reporter } = createReporter(viewer.crashReportUrl);
  reporter.report(new Error('token=abcdef'));
  await reporter.start();
  await reporter.flush();
  await vi.waitFor(() => expect(viewer.crashReports).toHaveLength(1));
  expect(viewer.crashReports[0]?.payload).toMatchObject({
    release: 'vorn-desktop@1.2.3',
    environment: 'stable',
    user: { id: 'me' },
    exception: { values: [{ value: 'token=[Filtered]' }] },
  });
});

it('never sends what waited for the network when the person refused', async () => {
  const first = await startViewer();
  const { reporter, allow } = createReporter(first.crashReportUrl);
  const port = Number(new URL(first.url).port);
  first.close();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await reporter.start();
  reporter.report(new Error('Refused.'));
  await vi.advanceTimersByTimeAsync(100);
  const viewer = await startViewer(port);
  // Back again before the next attempt.
  allow(false);
  allow(true);
  await vi.advanceTimersByTimeAsync(60_000);
  reporter.report(new Error('Allowed.'));
  vi.useRealTimers();
  await vi.waitFor(() => expect(viewer.crashReports).toHaveLength(1));
  expect(JSON.stringify(viewer.crashReports)).not.toContain('Refused');
});
