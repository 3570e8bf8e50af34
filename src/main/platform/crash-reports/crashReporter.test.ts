/*
 * Runs the real reporter against a local viewer that collects what it is sent. One test follows an
 * error from before the client exists, the other an error that is held back while consent is
 * withdrawn and given again.
 */
import { startWebServices } from '@vorn/stand-in-web';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { startLateAddress } from '../../../../tests/support/startLateAddress';
import { CrashReporter } from './CrashReporter';

const startViewer = async () => {
  const viewer = await startWebServices();
  onTestFinished(() => viewer.close());
  return viewer;
};
// Restores the timers even if a test fails before doing so itself, so the fakes can't reach the
// next one.
afterEach(() => void vi.useRealTimers());

function createReporter(url: string) {
  // Does nothing until the reporter's client is created and registers its listener.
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
  // No start is needed: flush finds the waiting error and starts the client itself.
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
  const viewer = await startViewer();
  const network = await startLateAddress();
  const { port } = new URL(viewer.url);
  // Only the port changes, so the first attempt goes to the late address and not to the viewer.
  const { reporter, allow } = createReporter(viewer.crashReportUrl.replace(port, new URL(network.url).port));
  // Other timers stay real; only waits made with setTimeout can be skipped.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await reporter.start();
  reporter.report(new Error('Refused.'));
  await network.asked;
  await vi.advanceTimersByTimeAsync(100);
  network.leadTo(viewer.url);
  // Back again before the next attempt.
  allow(false);
  // Consent is back, but the refusal count went from 0 to 1. The waiting report was noted at 0, so
  // it is dropped.
  allow(true);
  await vi.advanceTimersByTimeAsync(60_000);
  // First sent at count 1, so it still matches and is the only report to arrive.
  reporter.report(new Error('Allowed.'));
  vi.useRealTimers();
  await vi.waitFor(() => expect(viewer.crashReports).toHaveLength(1));
  expect(JSON.stringify(viewer.crashReports)).not.toContain('Refused');
});
