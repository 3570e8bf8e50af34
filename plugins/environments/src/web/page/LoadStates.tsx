/*
 * Renders what stands in for the environment list while conda starts or after loading fails. The
 * starting view turns from a plain wait into a warning with a retry button once a timer has run
 * out. Retrying is left to the caller's callback in both views.
 */
import {
  Button,
  Empty,
  EmptyContent,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyState,
  EmptyTitle,
  Spinner,
} from '@vorn/ui';
import { CircleAlert, RotateCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { readCondaError } from '../errors/readCondaError';

const SLOW_AFTER_MS = 120_000;

interface RetryProps {
  onRetry: () => void;
}

/** Whether so much time has passed since then. */
function useDeadlinePassed(since: number, afterMs: number): boolean {
  // Passed without a call, so React runs it for the first render only.
  const [now, setNow] = useState(Date.now);
  // With `since` at 1000, `afterMs` at 120000 and `now` at 31000, 90000 ms are left. When the
  // timer then sets `now` to 121000 or more, this drops to 0 or below and the deadline has passed.
  const left = since + afterMs - now;
  useEffect(() => {
    if (left <= 0) return undefined;
    const timer = setTimeout(() => setNow(Date.now()), left);
    // Stops the old timer on unmount and when a new `since` moves the deadline, so no two run at
    // once.
    return () => clearTimeout(timer);
  }, [left]);
  return left <= 0;
}

/** Conda does not answer yet, which is no error for two minutes. */
export function CondaStartingState({ since, onRetry }: RetryProps & { since: number }) {
  const isSlow = useDeadlinePassed(since, SLOW_AFTER_MS);
  return (
    <Empty role="status" data-qa-id="environments-conda-starting">
      <EmptyHeader>
        <EmptyIcon>
          <Spinner aria-label="Starting the conda backend" />
        </EmptyIcon>
        <EmptyTitle>Starting the conda backend</EmptyTitle>
        <EmptyDescription>
          {isSlow
            ? 'This is taking longer than expected. The conda backend may have failed to start.'
            : 'This can take a moment the first time, or right after an update. Your environments will appear as soon as it’s ready.'}
        </EmptyDescription>
      </EmptyHeader>
      {isSlow && (
        <EmptyContent>
          <RetryButton onRetry={onRetry} data-qa-id="environments-conda-starting-retry" />
        </EmptyContent>
      )}
    </Empty>
  );
}

export function CondaLoadErrorState({ error, onRetry }: RetryProps & { error: unknown }) {
  return (
    <EmptyState
      role="alert"
      data-qa-id="environments-conda-error"
      icon={<CircleAlert />}
      title="Could not load environments"
      description={readCondaError(error, 'Something went wrong while loading your environments.').message}
    >
      <RetryButton onRetry={onRetry} data-qa-id="environments-conda-error-retry" />
    </EmptyState>
  );
}

/**
 * The `data-qa-id` is optional, as the package listing's error view passes none.
 */
export const RetryButton = ({ onRetry, ...props }: RetryProps & { 'data-qa-id'?: string }) => (
  <Button variant="outline" size="sm" onClick={onRetry} {...props}>
    <RotateCw data-icon="inline-start" />
    Try again
  </Button>
);
