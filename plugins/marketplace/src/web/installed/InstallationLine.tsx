/*
 * Shows one installation of an item: where it is, how it is doing, and a button to remove it.
 * Status, sign-in progress and errors all come in as props, and actions go out through callbacks.
 * The main line decides between the fix for a missing command and the plain status, and the
 * sign-in control is reached only through the latter. The only thing kept here is whether a
 * sign-in was cancelled, for the sake of the keyboard focus.
 */
import {
  Alert,
  AlertDescription,
  AlertTitle,
  Button,
  Spinner,
  TipButton,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { Lock, Trash2, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import type { InstalledItem, MarketplaceTarget, McpStatus } from '../../contracts';
import { commandOfLaunchError } from '../commands/launchCommands';
import { MissingCommandFixDialog } from '../commands/MissingCommandFixDialog';
import { locationLabel } from '../model/installations';
import { InstallationIcon } from '../PlaceIcon';

export interface InstallationLineProps {
  /** The item's name. */
  name: string;
  installation: InstalledItem;
  targets: readonly MarketplaceTarget[];
  status: McpStatus | undefined;
  isSigningIn: boolean;
  /** Why the last sign-in here failed. */
  signInProblem: string | undefined;
  onAuthenticate: (installation: InstalledItem) => void;
  onCancelSignIn: () => void;
  onRemove: () => void;
}

/** One place where an item is installed, with how it is there. */
export function InstallationLine(props: InstallationLineProps) {
  const { name, installation, targets, status, isSigningIn, signInProblem, onAuthenticate, onCancelSignIn, onRemove } =
    props;
  const label = locationLabel(installation, targets);
  // A workspace installation whose id is not among the targets. It gets a lock in place of the
  // remove button and is not shown as starting. A global one is never unavailable.
  const isUnavailable =
    installation.scope === 'workspace' && !targets.some(({ id }) => id === installation.workspaceId);
  // Not each status has an error field, so the check has to come before the read.
  const error = status && 'error' in status ? status.error : undefined;
  // If the launch error yields a command, the fix dialog replaces the status and the error text
  // below is held back. Any other failure shows "Failed" with its text.
  const missingCommand = status?.status === 'failed' ? commandOfLaunchError(status.error) : undefined;
  return (
    <li className="py-1.5" data-qa-id="marketplace-installation">
      <div className="flex min-h-control-xs items-center gap-2 [&>svg]:size-3.5">
        <InstallationIcon installation={installation} targets={targets} />
        <span className="min-w-0 flex-1 truncate">{label}</span>
        {missingCommand ? (
          <MissingCommandFixDialog command={missingCommand} />
        ) : (
          <StatusControl
            status={status}
            isStarting={installation.type === 'mcp' && !isUnavailable && !status}
            isSigningIn={isSigningIn}
            onAuthenticate={() => onAuthenticate(installation)}
            onCancelSignIn={onCancelSignIn}
          />
        )}
        {isUnavailable ? (
          <UnavailableMark />
        ) : (
          <TipButton
            aria-label={`Remove ${name} from ${label}`}
            className="-mr-1.25 hover:text-destructive"
            onClick={onRemove}
            data-qa-id="marketplace-remove"
          >
            <Trash2 />
          </TipButton>
        )}
      </div>
      {error && !missingCommand && (
        <p className="mt-0.5 pl-5.5 text-xs leading-snug wrap-anywhere whitespace-pre-line text-destructive">{error}</p>
      )}
      {signInProblem !== undefined && (
        <Alert variant="destructive" className="my-1.5" data-qa-id="marketplace-sign-in-error">
          <AlertTitle>MCP sign-in failed</AlertTitle>
          <AlertDescription>{signInProblem}</AlertDescription>
        </Alert>
      )}
    </li>
  );
}

interface SignInControlProps extends Pick<InstallationLineProps, 'isSigningIn' | 'onCancelSignIn'> {
  onAuthenticate: () => void;
}

interface StatusControlProps extends SignInControlProps, Pick<InstallationLineProps, 'status'> {
  /** It has no status yet. */
  isStarting: boolean;
}

/**
 * Turns the status into a word or, when a sign-in is needed, into a control. The rest of the props
 * is passed on to that control untouched.
 */
function StatusControl({ status, isStarting, ...signIn }: StatusControlProps) {
  switch (status?.status) {
    case 'needs_auth':
      return <SignInControl {...signIn} />;
    case 'needs_client_registration':
      return <span className="text-destructive">Requires setup</span>;
    case 'failed':
      return <span className="text-destructive">Failed</span>;
    case 'disabled':
      return <span className="text-muted-foreground">Disabled</span>;
    case 'connected':
      return <span className="text-muted-foreground">Connected</span>;
    // Reached without a status or with one not listed above. It gives "Starting…" or false, and
    // React draws nothing for false.
    default:
      return isStarting && <span className="text-muted-foreground">Starting…</span>;
  }
}

function SignInControl({ isSigningIn, onAuthenticate, onCancelSignIn }: SignInControlProps) {
  const button = useRef<HTMLButtonElement>(null);
  // Tells a cancel from a sign-in that ended by itself. Only the first moves the focus, since
  // otherwise it would be pulled away from wherever the person is by then.
  const isCancelled = useRef(false);
  // The focus has to wait for this effect: the sign-in button is disabled during the sign-in and
  // cannot take it until a render with isSigningIn false has enabled it again.
  useEffect(() => {
    // The keyboard was on the button that has just gone.
    if (!isSigningIn && isCancelled.current) button.current?.focus();
    // Cleared at each change, so one cancel moves the focus once and does not count for the next
    // sign-in.
    isCancelled.current = false;
  }, [isSigningIn]);
  // The mark is set before the callback, so it is in place by the time isSigningIn turns false.
  const cancel = () => {
    isCancelled.current = true;
    onCancelSignIn();
  };
  return (
    <>
      <Button
        ref={button}
        variant="outline"
        size="xs"
        disabled={isSigningIn}
        onClick={onAuthenticate}
        data-qa-id="marketplace-sign-in"
      >
        {isSigningIn && <Spinner data-icon="inline-start" />}
        {isSigningIn ? 'Signing in' : 'Sign in'}
      </Button>
      {isSigningIn && (
        <TipButton aria-label="Cancel sign-in" onClick={cancel} data-qa-id="marketplace-cancel-sign-in">
          <X />
        </TipButton>
      )}
    </>
  );
}

/**
 * Stands where the remove button would be. A click leaves the tip open, as the trigger has nothing
 * else to do than explain itself.
 */
const UnavailableMark = () => (
  <Tooltip>
    <TooltipTrigger
      closeOnClick={false}
      aria-label="Unavailable"
      className="-mr-1.25 flex size-control-xs items-center justify-center rounded-sm text-muted-foreground"
    >
      <Lock className="size-3.5" />
    </TooltipTrigger>
    <TooltipContent>This workspace is unavailable, so it can’t be changed here</TooltipContent>
  </Tooltip>
);
