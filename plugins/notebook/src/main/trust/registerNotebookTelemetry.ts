/*
 * Connects the kernel's consent and flag objects to one NotebookTelemetryRegistration. Each
 * follower passes on only real changes, and the outcome goes to a shared report that logs
 * failures. The caller gets two functions, one to say which notebooks are active and one to end it
 * all.
 */
import { kernelDataCollectionObject, kernelFlagsObject, type PluginSdk } from '@vorn/kernel';
import { openTelemetryRegistration } from '@vorn/notebook-client';
import { NOTEBOOK_TELEMETRY_FLAG } from '../../contracts';
import { NotebookTelemetryRegistration } from './NotebookTelemetryRegistration';

type Report = (reconciled: Promise<void>) => void;

/** Permits the daemon's telemetry as the person and the flag want it. What fails is logged. */
export function registerNotebookTelemetry(sdk: PluginSdk, socketPath: string) {
  const registration = new NotebookTelemetryRegistration({
    socketPath,
    openRegistration: openTelemetryRegistration,
    // Undefined while the flags object or the flag is absent, which the registration counts as
    // off.
    readFeatureFlag: () => sdk.domainObjects.get(kernelFlagsObject)?.lookup(NOTEBOOK_TELEMETRY_FLAG)?.value,
  });
  const report: Report = (reconciled) =>
    void reconciled.catch((error: unknown) =>
      sdk.logger.warn('Notebook telemetry permission reconciliation failed.', error),
    );
  followConsent(sdk, registration, report);
  followFlag(sdk, registration, report);
  return {
    setActive: (notebookId: string, isActive: boolean) => report(registration.setNotebookActive(notebookId, isActive)),
    // Not passed through `report`: the caller receives the promise, and with it any failure.
    dispose: () => registration.dispose(),
  };
}

function followConsent(sdk: PluginSdk, registration: NotebookTelemetryRegistration, report: Report): void {
  // Starts like the registration itself, so a first answer of false causes no step.
  let isAllowed = false;
  const allow = (next: boolean) => {
    if (next === isAllowed) return;
    isAllowed = next;
    report(registration.setAllowed(next));
  };
  sdk.domainObjects.track(kernelDataCollectionObject, {
    added(consent) {
      allow(consent.getState().allowed);
      consent.subscribe(({ allowed }) => allow(allowed));
    },
    // Without the object there is no consent to rely on, so it counts as withdrawn.
    removed: () => allow(false),
  });
}

function followFlag(sdk: PluginSdk, registration: NotebookTelemetryRegistration, report: Report): void {
  let flag: unknown;
  const readFlag = (next: unknown) => {
    // Subscribers hear of changes to the flags object as a whole; comparing the value keeps other
    // flags from closing and reopening the registration.
    if (next === flag) return;
    flag = next;
    // Only the change is told. The registration reads the value itself, and is off until it has.
    report(registration.refreshFeatureFlag());
  };
  sdk.domainObjects.track(kernelFlagsObject, {
    added(flags) {
      const read = () => readFlag(flags.lookup(NOTEBOOK_TELEMETRY_FLAG)?.value);
      read();
      flags.subscribe(read);
    },
    removed: () => readFlag(undefined),
  });
}
