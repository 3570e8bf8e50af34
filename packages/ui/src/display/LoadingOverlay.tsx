/*
 * Lays a blurred sheet with a spinner and a message over the nearest positioned ancestor.
 */
import { Alert, AlertTitle } from './Alert';
import { Spinner } from './Spinner';

/** Covers its positioned container while it works. */
export function LoadingOverlay({ message, 'data-qa-id': qaId }: { message: string; 'data-qa-id'?: string }) {
  // The role `status` replaces the `alert` that `Alert` sets, so the message waits for a pause in
  // speech. The spinner is hidden from screen readers, as the message already says it.
  return (
    <div className="absolute inset-0 z-20 flex items-center justify-center bg-background/60 p-4 backdrop-blur-[2px] transition-opacity duration-200 starting:opacity-0">
      <Alert
        role="status"
        aria-live="polite"
        data-qa-id={qaId}
        // 320 px, more for people with larger text.
        className="w-auto max-w-[calc(var(--text-sm)*320/13)] bg-popover shadow-md transition-[scale] duration-200 starting:scale-95"
      >
        <Spinner role="presentation" aria-label={undefined} aria-hidden />
        <AlertTitle className="truncate">{message}</AlertTitle>
      </Alert>
    </div>
  );
}
