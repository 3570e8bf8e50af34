/*
 * Shows a failed account action as an alert with a retry button and, where the caller allows it, a
 * way to dismiss it; the caller keeps the error and the retrying state.
 */
import { Alert, AlertDescription, AlertTitle, Button, mergeClasses } from '@vorn/ui';
import { RefreshCw, TriangleAlert } from 'lucide-react';

interface AccountErrorAlertProps {
  qa: string;
  title: string;
  message: string;
  /**
   * Disables the retry button and spins its icon, so a second attempt cannot be started from here
   * during the first.
   */
  retrying: boolean;
  onRetry: () => void;
  retryQa: string;
  /**
   * The dismiss button needs both this and dismissQa; with only one of them it is left out.
   */
  onDismiss?: () => void;
  dismissQa?: string;
}

export const AccountErrorAlert = ({
  qa,
  title,
  message,
  retrying,
  onRetry,
  retryQa,
  onDismiss,
  dismissQa,
}: AccountErrorAlertProps) => (
  <Alert variant="destructive" data-qa-id={qa} className="border-transparent bg-destructive-surface">
    <TriangleAlert aria-hidden />
    <AlertTitle>{title}</AlertTitle>
    <AlertDescription className="wrap-anywhere">{message}</AlertDescription>
    <div className="col-start-2 mt-2 flex gap-2 text-foreground">
      <Button size="sm" variant="outline" data-qa-id={retryQa} disabled={retrying} onClick={onRetry}>
        <RefreshCw data-icon="inline-start" className={mergeClasses(retrying && 'animate-spin')} />
        Try again
      </Button>
      {onDismiss && dismissQa && (
        <Button size="sm" variant="ghost" data-qa-id={dismissQa} onClick={onDismiss}>
          Dismiss
        </Button>
      )}
    </div>
  </Alert>
);
