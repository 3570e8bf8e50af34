/*
 * Shows a failure as a one-line alert, cut short with the full text in its title, and renders
 * nothing while there is none.
 */
import { CircleAlert } from 'lucide-react';

/** Why an answer did not reach the agent. */
export const RequestError = ({ children }: { children: string | undefined }) =>
  children === undefined ? null : (
    <p role="alert" className="flex items-center gap-1.5 text-xs text-destructive">
      <CircleAlert />
      <span className="truncate" title={children}>
        {children}
      </span>
    </p>
  );

export const UNAVAILABLE = "Vorn isn't available right now.";
