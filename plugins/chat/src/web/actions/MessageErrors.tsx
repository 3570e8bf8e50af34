/*
 * Shows why a reply or an unanswered prompt failed and offers ways to go on: connecting an
 * account, opening the provider settings or retrying. Both exported rows use the same box and
 * body; one takes the error from the status of the message around it, the other from the chat's
 * last recorded error. A retry scrolls to the end, then either has the agent server answer the
 * known prompt again or sends the prompt's text anew.
 */
import { useAui, useAuiState, useThreadViewportStore } from '@assistant-ui/react';
import { logFailure, messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { Button, Spinner, toast } from '@vorn/ui';
import { CircleAlert, CircleCheck } from 'lucide-react';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { useOptionalComposerPlace } from '../common/composerContext';
import { useSendPrompt } from '../common/useSendPrompt';
import { useConnectToVorn } from '../parts/sign-in/useConnectToVorn';
import { useAgentServerConnection } from '../runtime/service/useAgentServerConnection';
import { useSessionRecord } from '../runtime/thread/sessionExtras';
import { useOptionalChatModelSelection } from '../selection/modelSelection';
import { useLocalModelNames } from '../selection/useLocalModelNames';
import { usePrepareModel } from '../selection/usePrepareModel';
import {
  accountErrorText,
  errorHint,
  errorMessageText,
  isProviderError,
  isSignInError,
  messageErrorStatus,
  messageErrorText,
} from './errorTexts';
import { repromptUserMessage, retryLastPrompt } from './retryPrompt';

interface MessageErrorBodyProps {
  errorText: string;
  /** The HTTP status of the request that failed. */
  status: unknown;
  /**
   * Retry and the provider settings need this, because a retry works on the thread's last prompt,
   * whichever message the button stands under.
   */
  isLast: boolean;
}

/**
 * Connect can appear under older messages too, while the other buttons need isLast. A status of
 * 401 alone leads to the provider settings, but a 401 whose text is a sign-in error does not:
 * isSignInError rules that button out, so the person is not sent to change a provider key.
 */
function MessageErrorBody({ errorText, status, isLast }: MessageErrorBodyProps) {
  const { connection, isSignedOut, isSigningIn, signIn } = useConnectToVorn();
  const withNames = useLocalModelNames();
  const hint = errorHint(errorText);
  const sdk = useSdk();
  const navigation = useDomainObject(navigationObject);
  // A sign-in error is not enough for the button: connecting must also be possible, and the person
  // must be signed out at this moment.
  const canConnect = isSignInError(errorText) && connection !== 'unavailable' && isSignedOut;
  return (
    <>
      <div className="flex min-w-[min(9rem,100%)] flex-1 gap-2">
        <CircleAlert className="mt-0.75 flex-none text-destructive" />
        <div className="grid min-w-0">
          <span className="aui-message-error-message max-h-60 overflow-y-auto wrap-anywhere whitespace-pre-wrap text-destructive">
            {withNames(errorMessageText(errorText))}
          </span>
          {hint && <span className="text-muted-foreground">{hint}</span>}
        </div>
      </div>
      {canConnect && (
        <Button
          size="sm"
          variant="outline"
          data-qa-id="vorn-message-error-signin"
          disabled={isSigningIn}
          onClick={signIn}
        >
          {isSigningIn && <Spinner />}
          {isSigningIn ? 'Connecting…' : 'Connect'}
        </Button>
      )}
      {isLast && !isSignInError(errorText) && isProviderError(errorText, status) && (
        <Button
          size="sm"
          variant="outline"
          onClick={() =>
            void navigation?.methods
              .openSettings({ section: 'vorn.shell/ai-providers' })
              .catch(logFailure(sdk, 'Could not open the settings'))
          }
        >
          Open AI Providers
        </Button>
      )}
      {isLast && <RetryButton variant="outline" />}
    </>
  );
}

const ErrorBox = ({ children }: { children: ReactNode }) => (
  <div
    role="alert"
    data-qa-id="chat-message-error"
    className="aui-message-error-root mt-2 flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg border border-border px-3 py-2 text-[calc(var(--text-sm)-1px)]"
  >
    {children}
  </div>
);

/**
 * Hooks gather what a retry needs during render, and the returned function picks the way at the
 * click. With a session id, a directory and a connection it prompts the server again by message
 * id. If one of them is missing, retry is left out and retryLastPrompt hands the prompt's text to
 * sendPrompt.
 */
function useRetry(): () => void {
  const aui = useAui();
  const sendPrompt = useSendPrompt();
  // A ref rather than state, so that a second click sees the flag even before the next render.
  const isRetrying = useRef(false);
  const session = useSessionRecord();
  const { connection } = useAgentServerConnection();
  const model = useOptionalChatModelSelection()?.model;
  const prepareModel = usePrepareModel();
  const viewport = useThreadViewportStore({ optional: true });
  const workSessions = useDomainObject(workSessionsObject);
  const workSessionId = useOptionalComposerPlace()?.workSessionId;
  return () => {
    if (isRetrying.current) return;
    // Cleared in the finally below, so the button works again after a failed retry as well.
    isRetrying.current = true;
    // The view follows the new answer.
    viewport?.getState().scrollToBottom({ behavior: 'instant' });
    // Without a session record both names are undefined, which leads to the text being sent anew.
    const { id: sessionID, directory } = session ?? {};
    const retry =
      sessionID && directory && connection
        ? async (messageID: string) => {
            // The model has to be ready before the prompt goes out. If this fails, nothing is sent
            // and the toast below tells why.
            if (model) await prepareModel(model);
            // A failed restore is swallowed on purpose here: the prompt is still sent.
            if (workSessionId) await workSessions?.methods.restoreCopy({ id: workSessionId }).catch(() => {});
            await repromptUserMessage({ connection, sessionID, directory, messageID, ...(model && { model }) });
          }
        : undefined;
    // The messages are read at the click, not at render, so the last prompt is the current one.
    // The answer false, for a thread with nothing to retry, is dropped and shows no message.
    retryLastPrompt({
      messages: aui.thread().getState().messages,
      append: sendPrompt,
      ...(retry && { retry }),
    })
      .catch((error: unknown) =>
        toast.error('Could not retry the prompt', { description: messageOf(error, '') || undefined }),
      )
      .finally(() => (isRetrying.current = false));
  };
}

/** Not in the transcript of a subagent, which takes no prompts. */
function RetryButton({ variant }: Pick<ComponentProps<typeof Button>, 'variant'>) {
  // Called before the early return, since hooks have to run in the same order on each render.
  const retry = useRetry();
  const canRetry = useAuiState(({ thread }) => thread.capabilities.reload);
  if (!canRetry) return null;
  return (
    <Button size="sm" variant={variant} data-qa-id="vorn-message-error-retry" onClick={retry}>
      Retry
    </Button>
  );
}

/** Under a reply that failed. */
export function MessageErrorRow() {
  const errorText = useAuiState(({ message }) => messageErrorText(message.status));
  const status = useAuiState(({ message }) => messageErrorStatus(message.status));
  const isLast = useAuiState(({ message }) => message.isLast);
  const { isSignedIn } = useConnectToVorn();
  if (errorText === undefined) return null;
  // Someone signed in has already dealt with an account error, so the short row below replaces the
  // box and leaves Retry. Other errors keep the box. So does 'Your authentication token is
  // invalid', for which accountErrorText gives undefined.
  if (!isSignedIn || !accountErrorText(errorText)) {
    return (
      <ErrorBox>
        <MessageErrorBody errorText={errorText} status={status} isLast={isLast} />
      </ErrorBox>
    );
  }
  return (
    <div role="status" data-qa-id="vorn-message-error-signed-in" className="mt-2 flex items-center gap-2">
      <CircleCheck className="text-primary-ink" />
      <span className="flex-1">You’re signed in to Vorn.</span>
      {isLast && <RetryButton />}
    </div>
  );
}

/** At the end of the transcript, when a prompt failed and got no reply. */
export function ThreadErrorRow() {
  // In an empty thread at(-1) gives undefined, so nothing counts as unanswered. A reply that
  // failed ends the thread with the role 'assistant' and is left to the row under that message.
  const isUnanswered = useAuiState(({ thread }) => !thread.isRunning && thread.messages.at(-1)?.role === 'user');
  const chatId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  // A chat without a remote id, or without an entry in chats, has no error to show.
  const error = useDomainState(chatsObject, ({ chats }) =>
    chatId === undefined ? undefined : chats[chatId]?.activity.lastError,
  );
  if (!isUnanswered || !error?.message) return null;
  return (
    <ErrorBox>
      <MessageErrorBody errorText={error.message} status={error.status} isLast />
    </ErrorBox>
  );
}
