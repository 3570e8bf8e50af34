import { useAui, useAuiState } from '@assistant-ui/react';
import { messageOf } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { Button, Spinner, toast } from '@vorn/ui';
import { CircleCheck } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { useSendPrompt } from '../common/useSendPrompt';
import { useConnectToVorn } from '../parts/sign-in/useConnectToVorn';
import { useAgentServerConnection } from '../runtime/service/useAgentServerConnection';
import { useSessionRecord } from '../runtime/thread/sessionExtras';
import { useOptionalChatModelSelection } from '../selection/modelSelection';
import { useLocalModelNames } from '../selection/useLocalModelNames';
import { usePrepareModel } from '../selection/usePrepareModel';
import { accountErrorText, errorHint, errorMessageText, isSignInError, messageErrorText } from './errorTexts';
import { repromptUserMessage, retryLastPrompt } from './retryPrompt';

interface MessageErrorBodyProps {
  errorText: string;
  onRetry?: (() => void) | undefined;
}

function MessageErrorBody({ errorText, onRetry }: MessageErrorBodyProps) {
  const { connection, isSignedOut, isSigningIn, signIn } = useConnectToVorn();
  const withNames = useLocalModelNames();
  const hint = errorHint(errorText);
  const canConnect = isSignInError(errorText) && connection !== 'unavailable' && isSignedOut;
  return (
    <>
      <div className="grid min-w-[min(9rem,100%)] flex-1">
        <span className="aui-message-error-message max-h-60 overflow-y-auto wrap-anywhere whitespace-pre-wrap text-destructive">
          {withNames(errorMessageText(errorText))}
        </span>
        {hint && <span className="text-muted-foreground">{hint}</span>}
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
      {onRetry && (
        <Button size="sm" variant="outline" data-qa-id="vorn-message-error-retry" onClick={onRetry}>
          Retry
        </Button>
      )}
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

function useRetry(): () => void {
  const aui = useAui();
  const sendPrompt = useSendPrompt();
  const isRetrying = useRef(false);
  const session = useSessionRecord();
  const { connection } = useAgentServerConnection();
  const model = useOptionalChatModelSelection()?.model;
  const prepareModel = usePrepareModel();
  return () => {
    if (isRetrying.current) return;
    isRetrying.current = true;
    const { id: sessionID, directory } = session ?? {};
    const retry =
      sessionID && directory && connection
        ? async (messageID: string) => {
            if (model) await prepareModel(model);
            await repromptUserMessage({ connection, sessionID, directory, messageID, ...(model && { model }) });
          }
        : undefined;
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

/** Under a reply that failed. */
export function MessageErrorRow() {
  const errorText = useAuiState(({ message }) => messageErrorText(message.status));
  const isLast = useAuiState(({ message }) => message.isLast);
  const { isSignedIn } = useConnectToVorn();
  const retry = useRetry();
  if (errorText === undefined) return null;
  if (!isSignedIn || !accountErrorText(errorText)) {
    return (
      <ErrorBox>
        <MessageErrorBody errorText={errorText} onRetry={isLast ? retry : undefined} />
      </ErrorBox>
    );
  }
  return (
    <div role="status" data-qa-id="vorn-message-error-signed-in" className="mt-2 flex items-center gap-2">
      <CircleCheck className="text-primary-ink" />
      <span className="flex-1">You’re signed in to Vorn.</span>
      {isLast && (
        <Button size="sm" data-qa-id="vorn-message-error-retry" onClick={retry}>
          Retry
        </Button>
      )}
    </div>
  );
}

/** At the end of the transcript, when a prompt failed and got no reply. */
export function ThreadErrorRow() {
  const isUnanswered = useAuiState(({ thread }) => !thread.isRunning && thread.messages.at(-1)?.role === 'user');
  const chatId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const error = useDomainState(chatsObject, ({ chats }) =>
    chatId === undefined ? undefined : chats[chatId]?.activity.lastError?.message,
  );
  const retry = useRetry();
  if (!isUnanswered || !error) return null;
  return (
    <ErrorBox>
      <MessageErrorBody errorText={error} onRetry={retry} />
    </ErrorBox>
  );
}
