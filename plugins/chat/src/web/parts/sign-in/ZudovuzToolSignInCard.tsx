/*
 * Shows, in place of a refused tool call, either the question whether to sign in or a notice that
 * fits the answer. Pressing a button of the question sends nothing to the agent at once: it leaves
 * an entry in a module-level map under the call's id, and an effect in the card sends the matching
 * message when the thread is idle and the answer has taken hold. The notices have buttons of their
 * own, for telling the agent later.
 */
import { useAuiState } from '@assistant-ui/react';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { chatsObject, type SignInPrompt } from '@vorn/plugin-core/contracts';
import { Button, Spinner } from '@vorn/ui';
import { CircleCheck, KeyRound, type LucideIcon } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { useSendPrompt } from '../../common/useSendPrompt';
import { declinedCallsStore } from './declinedCallsStore';
import { useAccountReadyToContinue, useConnectToVorn } from './useConnectToVorn';

const SIGNED_IN_MESSAGE = "I've signed in. Please continue.";
const declinedMessage = (tools: string) => `I'd rather not sign in for now. Please continue without ${tools}.`;
const tryAgainMessage = (tools: string) =>
  `I've signed in, so please use ${tools} again instead of running the equivalent commands in the terminal.`;

/** What is still to be said to the agent for a call, once its turn has ended. */
const pendingSignInContinuations = new Map<string, 'after-sign-in' | 'without-sign-in'>();

interface NoticeProps {
  icon: LucideIcon;
  qaId: string;
  text: string;
  children?: ReactNode;
}

function Notice({ icon: Icon, qaId, text, children }: NoticeProps) {
  return (
    <div
      role="status"
      data-qa-id={qaId}
      className="my-2 flex min-h-7.5 flex-wrap items-center gap-2 text-muted-foreground"
    >
      <Icon className="flex-none" />
      <span className="flex-1">{text}</span>
      {children}
    </div>
  );
}

function SignedInToolNotice() {
  const tellAgent = useSendPrompt();
  const isReady = useAccountReadyToContinue();
  const isIdle = useAuiState(({ thread }) => !thread.isRunning);
  // Continue is offered only in the last message, so a notice further up in the transcript does
  // not offer to resume something that the chat has moved past.
  const isLast = useAuiState(({ message }) => message.isLast);
  return (
    <Notice
      icon={CircleCheck}
      qaId="vorn-tool-signin-signed-in"
      text="You’re signed in. The agent can use this tool now."
    >
      {isLast && isIdle && isReady && (
        <Button size="sm" data-qa-id="vorn-tool-signin-continue" onClick={() => tellAgent(SIGNED_IN_MESSAGE)}>
          Continue
        </Button>
      )}
    </Notice>
  );
}

/**
 * Signing in later does not undo the decline by itself. This notice then changes its text and
 * offers a button that asks the agent to use the tools again. It does not look at whether its
 * message is the last, so an older one can offer the button too.
 */
function DeclinedSignInNotice({ toolsLabel }: { toolsLabel: string }) {
  const tellAgent = useSendPrompt();
  const { isSignedIn } = useConnectToVorn();
  const isReady = useAccountReadyToContinue();
  const isIdle = useAuiState(({ thread }) => !thread.isRunning);
  if (!isSignedIn) {
    const text = `You chose not to sign in, so the agent won’t use ${toolsLabel} until you do.`;
    return <Notice icon={KeyRound} qaId="vorn-tool-signin-declined" text={text} />;
  }
  return (
    <Notice
      icon={CircleCheck}
      qaId="vorn-tool-signin-declined-signed-in"
      text={`You’re signed in. The agent can use ${toolsLabel} again.`}
    >
      {isIdle && isReady && (
        <Button
          size="sm"
          data-qa-id="vorn-tool-signin-use-tools"
          onClick={() => tellAgent(tryAgainMessage(toolsLabel))}
        >
          Use them now
        </Button>
      )}
    </Notice>
  );
}

interface ZudovuzToolSignInPromptProps {
  prompt: SignInPrompt;
  onSignIn: () => void;
  onDecline: () => void;
}

function ZudovuzToolSignInPrompt({ prompt: { title, body }, onSignIn, onDecline }: ZudovuzToolSignInPromptProps) {
  const { connection, isSigningIn } = useConnectToVorn();
  // Gives the group its accessible name from the title, which is also how the browser test finds
  // the question.
  const titleId = useId();
  return (
    <div
      role="group"
      aria-labelledby={titleId}
      data-qa-id="vorn-tool-signin-prompt"
      className="on-tint my-3 grid grid-cols-1 gap-3 rounded-lg bg-pane-raised p-4 wrap-anywhere @max-[16rem]:p-2.5"
    >
      <div className="flex gap-3">
        <KeyRound className="mt-0.5 size-4 flex-none text-primary-ink" />
        <div className="grid flex-1 grid-cols-1 gap-1">
          <span id={titleId} className="font-medium">
            {title}
          </span>
          <span className="text-muted-foreground">{body}</span>
        </div>
      </div>
      <div className="flex flex-wrap justify-end gap-2">
        <Button
          size="sm"
          variant="outline"
          data-qa-id="vorn-tool-signin-prompt-decline"
          disabled={isSigningIn}
          onClick={onDecline}
        >
          Not now
        </Button>
        <Button
          size="sm"
          data-qa-id="vorn-tool-signin-prompt-signin"
          disabled={isSigningIn || connection !== 'connected'}
          onClick={onSignIn}
        >
          {isSigningIn && <Spinner />}
          {isSigningIn ? 'Signing in…' : 'Sign in'}
        </Button>
      </div>
    </div>
  );
}

interface ZudovuzToolSignInCardProps {
  toolCallId: string;
  prompt: SignInPrompt;
  /** The plugin whose tools are meant. */
  pluginId: string;
  /**
   * True when the refusal itself said that the person had declined, which settles the matter even
   * if neither the store nor the plugin's state has it.
   */
  refusedAsDeclined: boolean;
}

/** Stands in the place of a call that was refused because nobody is signed in. */
export function ZudovuzToolSignInCard({ toolCallId, prompt, pluginId, refusedAsDeclined }: ZudovuzToolSignInCardProps) {
  const { isSignedIn, signIn } = useConnectToVorn();
  const tellAgent = useSendPrompt();
  const isReady = useAccountReadyToContinue();
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const chats = useDomainObject(chatsObject);
  const isPluginDeclined =
    useDomainState(chatsObject, ({ declinedSignInTools }) => declinedSignInTools.includes(pluginId)) ?? false;
  // Read from the store once, on mounting. A later change to the store does not render the card
  // again, which is why declining sets this state as well.
  const [isDeclinedHere, setDeclinedHere] = useState(() => declinedCallsStore.has(toolCallId));
  const isDeclined = isDeclinedHere || isPluginDeclined || refusedAsDeclined;

  // Notes a decline of the whole plugin under this call's id too, so that the card starts as
  // declined on a later mount even if the plugin is no longer listed by then.
  useEffect(() => {
    if (isPluginDeclined) declinedCallsStore.add(toolCallId);
  }, [isPluginDeclined, toolCallId]);

  // Has no dependency list on purpose of the map: it is not React state, so a new entry causes no
  // render and has to be looked up after every one.
  useEffect(() => {
    const answer = pendingSignInContinuations.get(toolCallId);
    // For example, "Not now" during a run makes isDeclined true at once, but isRunning holds the
    // message back until the render in which the run has ended. After "Sign in" the wait is for
    // isReady, which also covers the model.
    if (isRunning || !answer || !(answer === 'after-sign-in' ? isReady : isDeclined)) return;
    // Deleted before sending, so that the renders which the message sets off find no entry and
    // cannot send it twice.
    pendingSignInContinuations.delete(toolCallId);
    tellAgent(answer === 'after-sign-in' ? SIGNED_IN_MESSAGE : declinedMessage(prompt.toolsLabel));
  });

  // Declined is tested before signed in: who declined and signed in afterwards needs the notice
  // that asks the agent to take up the tools again, not the plain one.
  if (isDeclined) return <DeclinedSignInNotice toolsLabel={prompt.toolsLabel} />;
  if (isSignedIn) return <SignedInToolNotice />;
  return (
    <ZudovuzToolSignInPrompt
      prompt={prompt}
      onSignIn={() => {
        // There is one entry for each call, so a later "Not now" replaces this one. It belongs to
        // the module and therefore outlasts an unmounting of the card.
        pendingSignInContinuations.set(toolCallId, 'after-sign-in');
        signIn();
      }}
      onDecline={() => {
        pendingSignInContinuations.set(toolCallId, 'without-sign-in');
        declinedCallsStore.add(toolCallId);
        setDeclinedHere(true);
        // The answer that follows tells the agent in any case.
        chats?.methods.declineSignInTools({ pluginId }).catch(() => {});
      }}
    />
  );
}
