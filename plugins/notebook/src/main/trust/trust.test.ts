/*
 * Runs the automatic approval and the telemetry permission against fakes, with fake timers in
 * place of real waits. openTrust builds a session whose packages and setting a test can alter
 * midway, and the telemetry test counts which registrations are open and permitted. Time must be
 * advanced for anything to happen, since checks wait for their delay.
 */
import type { TelemetryRegistration } from '@vorn/notebook-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NewNotebookTrust } from './NewNotebookTrust';
import { NotebookTelemetryRegistration } from './NotebookTelemetryRegistration';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A notebook whose packages wait for an approval. */
function openTrust({ isEnabled = true } = {}) {
  // Replaced by the watch's own callback once it subscribes, so change() acts like a new runtime
  // state.
  let changed = () => {};
  // Read anew at each getDependencyStatus call, so a test may change it between two checks.
  const status = { dependencies: ['numpy'], fingerprint: 'one' };
  const session = {
    runtimeState$: {
      subscribe(next: () => void) {
        changed = next;
        return { unsubscribe: () => {} };
      },
    },
    getDependencyStatus: vi.fn(async () => ({
      trust: { needsApproval: true, status: 'untrusted' as const },
      fingerprint: status.fingerprint,
      conda: { dependencies: status.dependencies },
    })),
    approveTrust: vi.fn(async () => {}),
    // Stays the same even after an approval, so each approval that succeeds is followed by a
    // restart.
    getRuntimeStatus: async () => ({ lifecycle: 'AwaitingTrust' as const }),
    restartKernel: vi.fn(async () => {}),
    syncEnvironment: async () => {},
    close: vi.fn(async () => {}),
  };
  const settings = { isEnabled };
  const trust = new NewNotebookTrust({
    openNotebook: async () => session as never,
    isEnabled: () => settings.isEnabled,
    isSuspicious: (spec) => spec === 'reqests',
    logger: { warn: vi.fn() },
  });
  trust.track('n');
  // Exactly the delay of the watch: a check planned just before is run, and its promises are
  // carried on.
  const settle = () => vi.advanceTimersByTimeAsync(250);
  return { trust, session, status, settings, settle, change: () => changed() };
}

test('packages are approved by the fingerprint that was checked, once for many changes', async () => {
  const { session, settle, change } = openTrust();
  // The first check is due at 250. The change at 100 moves it to 350 and the one at 200 to 450,
  // which is where settle() arrives.
  await vi.advanceTimersByTimeAsync(100);
  change();
  await vi.advanceTimersByTimeAsync(100);
  change();
  expect(session.getDependencyStatus).not.toHaveBeenCalled();
  await settle();
  expect(session.approveTrust.mock.calls).toEqual([['one']]);
  expect(session.restartKernel).toHaveBeenCalledTimes(1);
});

test('a suspicious name is left to the person, and so is a list that was refused, until it changes', async () => {
  const { session, status, settle, change } = openTrust();
  status.dependencies = ['numpy', 'reqests'];
  await settle();
  expect(session.approveTrust).not.toHaveBeenCalled();

  status.dependencies = ['numpy'];
  session.approveTrust.mockRejectedValueOnce(new Error('Others by now.'));
  // The second round stops at the remembered fingerprint 'one', before approveTrust, so the count
  // stays at one although the status is still untrusted.
  for (let times = 0; times < 2; times++) {
    change();
    await settle();
  }
  expect(session.approveTrust).toHaveBeenCalledTimes(1);
  // The packages are the same as before; the new fingerprint alone allows another try.
  status.fingerprint = 'two';
  change();
  await settle();
  expect(session.approveTrust).toHaveBeenLastCalledWith('two');
});

test('the setting counts at once', async () => {
  const { trust, session, settings, settle } = openTrust({ isEnabled: false });
  await settle();
  // The notebook was tracked while the setting was off, so no session was opened. refresh() below
  // finds it in the tracked set.
  expect(session.getDependencyStatus).not.toHaveBeenCalled();
  settings.isEnabled = true;
  trust.refresh();
  await settle();
  expect(session.approveTrust).toHaveBeenCalled();
  settings.isEnabled = false;
  trust.refresh();
  // No time needs to pass: refresh() reaches the session's close() before its first wait.
  expect(session.close).toHaveBeenCalled();
});

test('telemetry is permitted only while flag, consent and a notebook are there, also when answers come late', async () => {
  // Sets of registrations rather than counters, so closing the same one twice would not distort
  // the sizes.
  const open = new Set<object>();
  const permitted = new Set<object>();
  let isFlagOn = true;
  let delay = 0;
  const telemetry = new NotebookTelemetryRegistration({
    socketPath: '/s',
    readFeatureFlag: () => isFlagOn,
    async openRegistration({ allowed }) {
      // Each registration has to begin without permission, whatever the state was before it.
      expect(allowed).toBe(false);
      await new Promise((resolve) => setTimeout(resolve, delay));
      const registration: TelemetryRegistration = {
        async updatePermission(isAllowed) {
          if (isAllowed) permitted.add(registration);
        },
        async close() {
          open.delete(registration);
          permitted.delete(registration);
        },
      };
      open.add(registration);
      return registration;
    },
  });
  const settle = () => vi.advanceTimersByTimeAsync(1000);
  void telemetry.refreshFeatureFlag();
  void telemetry.setAllowed(true);
  await settle();
  // Flag and consent are there, but no notebook is, so nothing may have been opened.
  expect(open.size).toBe(0);
  void telemetry.setNotebookActive('n', true);
  await settle();
  expect(permitted.size).toBe(1);
  void telemetry.setNotebookActive('n', false);
  await settle();
  expect(open.size).toBe(0);

  // Opening now takes 500 ms. The flag goes off at 100, while it is under way, so the registration
  // that arrives at 500 has to be closed rather than permitted.
  delay = 500;
  void telemetry.setNotebookActive('n', true);
  await vi.advanceTimersByTimeAsync(100);
  isFlagOn = false;
  void telemetry.refreshFeatureFlag();
  await settle();
  expect(open.size).toBe(0);
});
