/*
 * Runs the sign-in for one provider as a small state machine: the step state decides which view is
 * drawn, and the views' callbacks move it on. API key methods go to a credential form, whose
 * result the host handles. OAuth methods pass through authorize, which asks the host to start,
 * opens the browser, and then waits for completion or shows the code form. Two refs guard this
 * asynchronous part: a counter that makes late answers harmless, and a flag that says whether the
 * host still has something to cancel.
 */
import { messageOf } from '@vorn/kernel';
import type { AiProviderAuthMethod, AiProviderInfo, OAuthAuthorization } from '@vorn/plugin-core/contracts';
import { ProviderLogo } from '@vorn/ui';
import { useEffect, useRef, useState } from 'react';
import { hasPrompts, providerAuthMethods, type PromptValues } from '../rules/signInMethods';
import { AuthMethodList } from './AuthMethodList';
import { OAuthCodeForm, OAuthPromptsForm, OAuthStartingView, OAuthWaitingView } from './OAuthSteps';
import { ProviderCredentialForm } from './ProviderCredentialForm';

/**
 * Each step past the choice carries the index of its method in the methods list, which is also the
 * number the host is given. The oauth-auto step keeps the inputs as well, so that a retry can
 * repeat the attempt without asking again.
 */
type AuthStep =
  | { kind: 'select-method' }
  | { kind: 'api' | 'oauth-prompts' | 'oauth-authorizing'; methodIndex: number }
  | {
      kind: 'oauth-auto';
      methodIndex: number;
      authorization: OAuthAuthorization;
      inputs: PromptValues;
      failed?: string;
    }
  | { kind: 'oauth-code'; methodIndex: number; authorization: OAuthAuthorization };

/**
 * Used when starting fails before the host has returned an authorization: the oauth-auto step
 * needs one, though its view shows only the failure then.
 */
const noAuthorization: OAuthAuthorization = { url: '', method: 'auto', instructions: '' };

/**
 * Any method that isn't of type api is treated as OAuth, and its questions come before
 * authorization if it has some.
 */
function firstStepOf(method: AiProviderAuthMethod, methodIndex: number): AuthStep {
  if (method.type === 'api') return { kind: 'api', methodIndex };
  return { kind: hasPrompts(method) ? 'oauth-prompts' : 'oauth-authorizing', methodIndex };
}

/** A choice is left out when there is none. */
function initialAuthStep([method, ...others]: readonly AiProviderAuthMethod[]): AuthStep {
  // Exactly one method skips the list. With none, or with two or more, the list is shown.
  return method && others.length === 0 ? firstStepOf(method, 0) : { kind: 'select-method' };
}

interface ProviderAuthFlowProps {
  provider: AiProviderInfo;
  /** A change of the host's is on its way. */
  pending: boolean;
  /** Why the last key was not taken. */
  error: string | undefined;
  onSubmitApiKey: (apiKey: string, metadata: PromptValues) => void;
  onAuthorizeOAuth: (methodIndex: number, inputs: PromptValues) => Promise<OAuthAuthorization>;
  /** Settles when the person has signed in. */
  onCompleteOAuth: (methodIndex: number, code?: string) => Promise<void>;
  onCancelOAuth: () => void;
  /** Forgets the host's error. */
  onResetConnect: () => void;
  onConnected: () => void;
  onBack: () => void;
  onCancel: () => void;
  onOpenExternal: (url: string) => void;
  onCopyText: (text: string) => void;
}

/** Connects one provider, in whichever way it offers. Each provider gets a flow of its own. */
export function ProviderAuthFlow({ provider, pending, error, ...host }: ProviderAuthFlowProps) {
  // The provider may be read anew meanwhile; the numbers of its methods must not move.
  const [methods] = useState(() => providerAuthMethods(provider));
  const [step, setStep] = useState(() => initialAuthStep(methods));
  /** Whatever belongs to an earlier attempt comes too late. */
  const attempts = useRef(0);
  /** The provider waits for the person. */
  const isOutstanding = useRef(false);

  // Each call takes the next number and compares it after every await. If attempt 1 is waiting and
  // the person goes back, abandon raises the counter to 2, so whatever attempt 1 yields later,
  // success or failure, changes nothing.
  const authorize = async (methodIndex: number, inputs: PromptValues) => {
    setStep({ kind: 'oauth-authorizing', methodIndex });
    attempts.current += 1;
    const attempt = attempts.current;
    isOutstanding.current = true;
    const isOver = () => attempts.current !== attempt;

    let authorization = noAuthorization;
    try {
      authorization = await host.onAuthorizeOAuth(methodIndex, inputs);
      if (isOver()) return;
      if (authorization.url) host.onOpenExternal(authorization.url);
      if (authorization.method === 'code') {
        // The host's start is finished here, and the code form makes the completing call itself.
        // With the flag down, leaving that form does not call onCancelOAuth.
        isOutstanding.current = false;
        setStep({ kind: 'oauth-code', methodIndex, authorization });
        return;
      }
      setStep({ kind: 'oauth-auto', methodIndex, authorization, inputs });
      // Without a code, this promise stays open while the person is in the browser, so the waiting
      // step has to be set before it.
      await host.onCompleteOAuth(methodIndex);
      if (isOver()) return;
      isOutstanding.current = false;
      host.onConnected();
    } catch (failure) {
      if (isOver()) return;
      isOutstanding.current = false;
      const failed = messageOf(failure) || String(failure);
      setStep({ kind: 'oauth-auto', methodIndex, authorization, inputs, failed });
    }
  };

  // The counter goes up before the host is told to cancel, so a rejection caused by the cancelling
  // isn't shown as a failure. Lowering the flag keeps a second call, such as the one on unmount
  // after Cancel, from cancelling twice.
  const abandon = () => {
    attempts.current += 1;
    if (isOutstanding.current) host.onCancelOAuth();
    isOutstanding.current = false;
  };
  // Lets the mount effect below call the functions of the newest render without depending on them.
  // As dependencies they would change on every render, and its cleanup would abandon the running
  // attempt each time. This effect must stay above that one so the ref is refreshed first.
  const latest = useRef({ authorize, abandon });
  useEffect(() => {
    latest.current = { authorize, abandon };
  });
  useEffect(() => {
    // The only way, and nothing to ask: it begins by itself.
    if (initialAuthStep(methods).kind === 'oauth-authorizing') void latest.current.authorize(0, {});
    return () => latest.current.abandon();
  }, [methods]);

  // Builds a handler for every way out: the attempt is dropped and the host's error forgotten
  // before the actual step away.
  const leave = (then: () => void) => () => {
    abandon();
    host.onResetConnect();
    then();
  };
  const onCancel = leave(host.onCancel);
  // Returns to the list only if there was a choice to make; with a single method, or on the list
  // itself, back leaves the flow.
  const onBack = leave(() => {
    if (methods.length > 1 && step.kind !== 'select-method') setStep({ kind: 'select-method' });
    else host.onBack();
  });
  const choose = (methodIndex: number) => {
    const method = methods[methodIndex];
    if (!method) return;
    host.onResetConnect();
    const next = firstStepOf(method, methodIndex);
    // No separate setStep is needed here, since authorize sets the authorizing step itself.
    if (next.kind === 'oauth-authorizing') void authorize(methodIndex, {});
    else setStep(next);
  };

  const { id, name } = provider;
  const title = (
    <>
      <ProviderLogo provider={id} variant="color" size={18} fallbackLabel={name} />
      <span className="truncate">Add {name}</span>
    </>
  );
  const frame = { title, name, onBack };
  const method = step.kind === 'select-method' ? undefined : methods[step.methodIndex];
  if (step.kind === 'select-method' || !method) {
    return <AuthMethodList {...frame} {...{ methods, pending, onCancel }} onChoose={choose} />;
  }
  const { methodIndex } = step;
  switch (step.kind) {
    case 'api':
      return (
        <ProviderCredentialForm
          {...{ title, provider, method, pending, error, onBack }}
          onSubmit={host.onSubmitApiKey}
        />
      );
    case 'oauth-prompts':
      return (
        <OAuthPromptsForm
          {...frame}
          providerId={id}
          method={method}
          onContinue={(inputs) => void authorize(methodIndex, inputs)}
        />
      );
    case 'oauth-authorizing':
      return <OAuthStartingView {...frame} onCancel={onCancel} />;
    case 'oauth-auto':
      return (
        <OAuthWaitingView
          {...frame}
          authorization={step.authorization}
          failed={step.failed}
          onCancel={onCancel}
          onRetry={() => void authorize(methodIndex, step.inputs)}
          onOpenExternal={host.onOpenExternal}
          onCopyText={host.onCopyText}
        />
      );
    case 'oauth-code':
      return (
        <OAuthCodeForm
          {...frame}
          method={method}
          authorization={step.authorization}
          onComplete={(code) => host.onCompleteOAuth(methodIndex, code)}
          onConnected={host.onConnected}
          onOpenExternal={host.onOpenExternal}
        />
      );
  }
}
