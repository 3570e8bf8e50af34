/*
 * Draws one device sign-in according to its status, from contacting the service through the code
 * and its countdown to finishing or failing. The state comes in through props and the person's
 * choices go out through callbacks, so nothing is kept here. The code, the countdown, the cancel
 * button and the link actions are exported as separate pieces, and the card puts them together
 * inside a common frame. That frame carries the status as an attribute and drops its border when
 * another container already has one.
 */
import type { DeviceSignInState } from '@vorn/plugin-core/contracts';
import { Button, mergeClasses, Spinner } from '@vorn/ui';
import { CircleAlert, Copy, ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatCountdown, useDeviceCodeCountdown } from './deviceCode';

export interface DeviceSignInProps {
  /**
   * The single source for status, code, error and link; the card follows whatever status it holds
   * and never moves it on by itself.
   */
  deviceAuth: DeviceSignInState;
  onCancel: () => void;
  onOpenBrowser: (url: string) => void;
  onCopy: (text: string) => void;
}

/**
 * Stands in the code's place until there is one, so the row keeps its height and does not jump
 * when the code arrives.
 */
const NO_CODE = '————';

/**
 * Only a missing code brings up the placeholder; an empty string would be shown as it is, because
 * the fallback is for null and undefined.
 */
export const DeviceCode = ({ code, className }: { code: string | undefined; className?: string }) => (
  <span
    data-qa-id="vorn-account-device-code"
    className={mergeClasses('truncate font-mono text-xl font-semibold tracking-[0.18em]', className)}
  >
    {code ?? NO_CODE}
  </span>
);

/**
 * The countdown hook lives in this small component, so its updates render this line again rather
 * than the whole card. The spinner is hidden from assistive technology by its role and missing
 * label, as the words beside it already say what is going on.
 */
export function WaitingForApproval({ deviceAuth }: Pick<DeviceSignInProps, 'deviceAuth'>) {
  const left = formatCountdown(useDeviceCodeCountdown(deviceAuth));
  return (
    <span className="flex items-center gap-2 text-muted-foreground">
      <Spinner role="presentation" aria-label={undefined} className="size-3.5" />
      Waiting for approval
      <span aria-hidden>·</span>
      <span role="timer" aria-label={`${left} remaining`} className="tabular-nums">
        {left}
      </span>
    </span>
  );
}

export const CancelSignIn = ({ onCancel }: Pick<DeviceSignInProps, 'onCancel'>) => (
  <Button size="sm" variant="ghost" data-qa-id="vorn-account-cancel" onClick={onCancel}>
    Cancel
  </Button>
);

/** The ways to the page where the person approves the sign-in. */
export function VerificationActions({
  deviceAuth: { verificationUrl },
  onOpenBrowser,
  onCopy,
}: Omit<DeviceSignInProps, 'onCancel'>) {
  // Without a link there is nothing to copy or open, so both buttons go together. Past this line
  // the handlers can rely on a string.
  if (!verificationUrl) return null;
  return (
    <>
      <Button size="sm" variant="outline" data-qa-id="vorn-account-copy-url" onClick={() => onCopy(verificationUrl)}>
        <Copy />
        Copy link
      </Button>
      <Button
        size="sm"
        nativeButton={false}
        role="link"
        data-qa-id="vorn-account-open-browser"
        render={<a href={verificationUrl} />}
        onClick={(event) => {
          // The control is a real anchor with an address, so a plain click would navigate the
          // app's own window. Stopping that leaves the opening to onOpenBrowser alone.
          event.preventDefault();
          onOpenBrowser(verificationUrl);
        }}
      >
        Open browser
        <ExternalLink data-icon="inline-end" />
      </Button>
    </>
  );
}

interface FrameProps {
  state: DeviceSignInState['status'];
  embedded: boolean;
  className?: string;
  children: ReactNode;
}

/**
 * The caller's className is merged last, so a state can replace the frame's colours, as the error
 * state does with its background and border.
 */
const DeviceSignInFrame = ({ state, embedded, className, children }: FrameProps) => (
  <div
    data-qa-id="vorn-account-device-auth"
    data-state={state}
    className={mergeClasses('overflow-clip', !embedded && 'rounded-lg border border-border bg-card p-4', className)}
  >
    {children}
  </div>
);

interface DeviceSignInCardProps extends DeviceSignInProps {
  onRetry: () => void;
  /** Stands in a container that has a border and padding of its own. */
  embedded?: boolean;
}

/** A sign-in on its way, from the first contact to its end. */
export function DeviceSignInCard({ onRetry, embedded = false, ...props }: DeviceSignInCardProps) {
  // The rest props stay together because the link actions at the bottom take them as a whole; only
  // onRetry and embedded are taken out before.
  const { deviceAuth, onCancel, onCopy } = props;
  const { status, code, error } = deviceAuth;
  const frame = { state: status, embedded };
  // Each case returns its own view, and idle returns nothing, so the card can stay mounted while
  // no sign-in is under way.
  switch (status) {
    case 'idle':
      return null;
    case 'initiating':
      return (
        <DeviceSignInFrame {...frame}>
          <div className="flex items-center gap-2">
            <Spinner />
            <span className="flex-1">Contacting Vorn…</span>
            <CancelSignIn onCancel={onCancel} />
          </div>
        </DeviceSignInFrame>
      );
    // Offers no cancel button, unlike contacting, waiting and failing.
    case 'finishing':
      return (
        <DeviceSignInFrame {...frame}>
          <div className="flex items-center gap-2">
            <Spinner />
            Finishing connection…
          </div>
        </DeviceSignInFrame>
      );
    // An embedded frame has no padding, so the coloured error surface brings its own p-4. A frame
    // that stands alone has padding already and only gets a border in the error colour.
    case 'error':
      return (
        <DeviceSignInFrame
          {...frame}
          className={mergeClasses('bg-destructive-surface', embedded ? 'p-4' : 'border-destructive/40')}
        >
          <div className="flex flex-wrap items-start gap-3">
            <CircleAlert className="mt-0.75 text-destructive" />
            <div className="grid min-w-0 flex-1">
              <span className="font-medium">Sign-in failed</span>
              {error && (
                <span data-qa-id="vorn-account-device-error" className="wrap-anywhere text-muted-foreground">
                  {error}
                </span>
              )}
            </div>
            <div className="flex gap-2">
              <CancelSignIn onCancel={onCancel} />
              <Button size="sm" data-qa-id="vorn-account-retry" onClick={onRetry}>
                Try again
              </Button>
            </div>
          </div>
        </DeviceSignInFrame>
      );
    // The code may still be missing here: the placeholder shows and the copy button is disabled.
    // The check inside its handler also narrows the type to a string.
    case 'waiting':
      return (
        <DeviceSignInFrame {...frame}>
          <div className="@container grid gap-4">
            <div className="grid gap-1">
              <span className="font-medium">Approve in your browser</span>
              <span className="text-muted-foreground">
                We opened a browser window for you. If it didn’t open, use the link below and enter this code.
              </span>
            </div>
            <div className="flex items-center gap-3 rounded-lg border border-border bg-state-hover px-4 py-2.5">
              <span className="grid min-w-0 flex-1">
                <DeviceCode code={code} />
                <span className="text-muted-foreground">Confirmation code</span>
              </span>
              <Button
                size="sm"
                variant="outline"
                data-qa-id="vorn-account-copy-code"
                disabled={!code}
                onClick={() => code && onCopy(code)}
              >
                <Copy />
                Copy code
              </Button>
            </div>
            <div className="flex flex-col gap-3 @xl:flex-row @xl:items-center">
              <WaitingForApproval deviceAuth={deviceAuth} />
              <div className="flex flex-wrap gap-2 @xl:ml-auto">
                <CancelSignIn onCancel={onCancel} />
                <VerificationActions {...props} />
              </div>
            </div>
          </div>
        </DeviceSignInFrame>
      );
  }
}
