import { trackEvent } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { toast } from '@vorn/ui';
import type { ReactNode } from 'react';
import { useMemo } from 'react';
import { ENVIRONMENTS_TELEMETRY_EVENTS } from '../../contracts';
import { policyTelemetryData } from '../../shared/policyTelemetryData';
import type { JobToastTexts } from './jobToastTexts';
import { PolicyDetails } from './PolicyDetails';
import { type CondaFailure, hasPolicyContent, readCondaError } from './readCondaError';

type ToastId = string | number;

interface ToastContent {
  description?: ReactNode;
  duration?: number;
  action?: { label: string; onClick: () => void };
}

/** One toast speaks for one run: what takes its place keeps nothing of the old one. */
function show(kind: 'loading' | 'success' | 'error', id: ToastId, title: string, content: ToastContent): void {
  const { description, duration, action } = content;
  toast[kind](title, {
    id,
    description,
    duration,
    action: action && {
      label: action.label,
      onClick(event) {
        // Else the press would take away the toast that has just taken over.
        event.preventDefault();
        action.onClick();
      },
    },
  });
}

const JobErrorWithPolicy = ({ code, message, policy }: CondaFailure) => (
  <div data-qa-id="environments-job-error-policy" className="grid gap-2">
    <p className="whitespace-pre-line">{message}</p>
    <PolicyDetails code={code} policy={policy} />
  </div>
);

/** Counts the failures that a policy or a refused channel is behind. */
export function usePolicyTelemetry(): (failure: unknown) => void {
  const sdk = useSdk();
  return useMemo(
    () => (failure) => {
      const data = policyTelemetryData(failure, 'ui');
      if (data) trackEvent(sdk, ENVIRONMENTS_TELEMETRY_EVENTS.environmentPolicyBlocked, { ...data });
    },
    [sdk],
  );
}

/** Tells of changes wherever the person is by then. */
export function useJobToasts() {
  const report = usePolicyTelemetry();
  return useMemo(() => {
    const newId = (): string => crypto.randomUUID();
    const toasts = {
      newId,
      showLoading({ loading, loadingDescription }: JobToastTexts, id: ToastId = newId()): void {
        show('loading', id, loading, { description: loadingDescription });
      },
      showSuccess({ success, successDescription }: JobToastTexts, id: ToastId = newId()): void {
        show('success', id, success, { description: successDescription });
      },
      /** Stays until the person takes it away. */
      showError(texts: JobToastTexts, thrown: unknown, id: ToastId = newId(), action?: ToastContent['action']): void {
        report(thrown);
        const failure = readCondaError(thrown, texts.errorFallback);
        const description = hasPolicyContent(failure) ? <JobErrorWithPolicy {...failure} /> : failure.message;
        show('error', id, texts.errorTitle, { description, duration: Infinity, ...(action && { action }) });
      },
      /** Goes with a change from now to its end. */
      follow(change: Promise<unknown>, texts: JobToastTexts, id: ToastId = newId()): void {
        toasts.showLoading(texts, id);
        change.then(
          () => toasts.showSuccess(texts, id),
          (error: unknown) => toasts.showError(texts, error, id),
        );
      },
    };
    return toasts;
  }, [report]);
}
