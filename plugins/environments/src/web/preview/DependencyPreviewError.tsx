/*
 * Shows a failed dry run as an alert: a headline, the message, details on policy, and the raw
 * detail in a scrolling box if there is one. The person can try again, copy the text or enlarge
 * the box. The failure arrives already parsed, and running the dry run again is left to the parent
 * through onRetry, which is also called after a sign-in from the policy details.
 */
import { kernelClipboardObject } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { Alert, AlertDescription, AlertTitle, Button, mergeClasses, TipButton, toast } from '@vorn/ui';
import { CircleAlert, Copy, Maximize2, Minimize2, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { PolicyDetails } from '../errors/PolicyDetails';
import { type CondaFailure, condaErrorHeadline } from '../errors/readCondaError';

interface DependencyPreviewErrorProps {
  error: CondaFailure;
  onRetry: () => void;
  qaId: string;
}

/** Why it cannot be told what would change, which is also why the change itself would fail. */
export function DependencyPreviewError({ error, onRetry, qaId }: DependencyPreviewErrorProps) {
  // Detail may be undefined; then both the box and the button that enlarges it are left out.
  const { code, message, detail, policy } = error;
  // Changes just the height limit of the box. Longer text scrolls in either state.
  const [isExpanded, setExpanded] = useState(false);
  const clipboard = useDomainObject(kernelClipboardObject);
  // Handles its own failures, so the click handler can drop the promise without an unhandled
  // rejection.
  const copy = async () => {
    // The copy has the message, a blank line and the detail, whether the box is expanded or not.
    const text = detail === undefined ? message : `${message}\n\n${detail}`;
    try {
      // Throwing here sends a missing clipboard down the same path as a failed write, so the
      // person gets an error toast in both cases.
      if (!clipboard) throw new Error('There is no clipboard.');
      await clipboard.methods.writeText({ text });
      toast.success('Copied to clipboard');
    } catch {
      toast.error('Could not copy to clipboard');
    }
  };
  return (
    <Alert variant="destructive" data-qa-id={qaId}>
      <CircleAlert />
      <AlertTitle>{condaErrorHeadline(error)}</AlertTitle>
      <AlertDescription className="grid gap-2">
        <div className="whitespace-pre-line">{message}</div>
        <PolicyDetails code={code} policy={policy} onSignedIn={onRetry} />
        {detail !== undefined && (
          <pre
            className={mergeClasses(
              'overflow-y-auto rounded-md bg-state-hover px-2 py-1.5 font-mono text-xs wrap-anywhere whitespace-pre-wrap text-foreground',
              isExpanded ? 'max-h-96' : 'max-h-32',
            )}
          >
            {detail}
          </pre>
        )}
        <div className="flex items-center gap-1">
          <Button variant="outline" size="xs" onClick={onRetry} className="mr-auto">
            <RotateCw data-icon="inline-start" />
            Try again
          </Button>
          <TipButton aria-label="Copy to clipboard" onClick={() => void copy()}>
            <Copy />
          </TipButton>
          {detail !== undefined && (
            <TipButton
              aria-label={isExpanded ? 'Collapse details' : 'Expand details'}
              onClick={() => setExpanded(!isExpanded)}
            >
              {isExpanded ? <Minimize2 /> : <Maximize2 />}
            </TipButton>
          )}
        </div>
      </AlertDescription>
    </Alert>
  );
}
