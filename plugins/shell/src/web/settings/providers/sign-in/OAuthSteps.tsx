/*
 * Holds the views an OAuth sign-in passes through: questions to answer first, a wait for the host
 * to start, then either a wait for the browser or a form for a code brought back from it. The
 * views don't know which comes next. They report through callbacks, and the parent decides what to
 * show. Only short-lived state lives here, such as answers, the copied mark, or the code being
 * typed and its error.
 */
import type { AiProviderAuthMethod, OAuthAuthorization } from '@vorn/plugin-core/contracts';
import { Alert, AlertDescription, Button, Field, FieldError, FieldLabel, Input, Spinner } from '@vorn/ui';
import { Check, CircleAlert, Copy, ExternalLink, Link } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { messageOf } from '@vorn/kernel';
import { BackButton, DialogStep, SubmitButton } from '../DialogStep';
import { collectAnswers, deviceCodeFromInstructions, type PromptValues } from '../rules/signInMethods';
import { AuthPromptFields } from './AuthPromptFields';
import { usePromptValues } from './usePromptValues';

interface StepProps {
  title: ReactNode;
  /** The provider's name. */
  name: string;
  onBack: () => void;
}

const BackAndCancel = ({ onBack, onCancel }: { onBack: () => void; onCancel: () => void }) => (
  <>
    <BackButton onClick={onBack} />
    <Button variant="outline" onClick={onCancel}>
      Cancel
    </Button>
  </>
);

/**
 * The row is the live region. The spinner gives up its own role and label so that the text alone
 * is announced.
 */
const Waiting = ({ children }: { children: string }) => (
  <div role="status" className="flex items-center gap-2 text-muted-foreground">
    <Spinner role="presentation" aria-label={undefined} className="size-3.5" />
    {children}
  </div>
);

const completing = (name: string) => `Complete sign-in for ${name} to connect your account.`;

interface OAuthPromptsFormProps extends StepProps {
  providerId: string;
  method: AiProviderAuthMethod;
  onContinue: (inputs: PromptValues) => void;
}

export function OAuthPromptsForm({ title, name, providerId, method, onBack, onContinue }: OAuthPromptsFormProps) {
  const { values, change, problem, setProblem } = usePromptValues(method);
  const submit = () => {
    // The result holds either a problem or the answers. A problem stays in the form, where
    // AuthPromptFields shows it beside its field; only complete answers reach the parent.
    const collected = collectAnswers(providerId, method, values);
    if ('problem' in collected) setProblem(collected.problem);
    else onContinue(collected.answers);
  };
  return (
    <DialogStep
      title={title}
      description={`Enter the details needed to sign in with ${name}.`}
      onSubmit={submit}
      footer={
        <>
          <BackButton onClick={onBack} />
          <Button type="submit">Continue</Button>
        </>
      }
    >
      <AuthPromptFields {...{ providerId, method, values, problem }} onChange={change} />
    </DialogStep>
  );
}

/**
 * The rest props are just onBack and onCancel, which go straight to the footer.
 */
export const OAuthStartingView = ({ title, name, ...leave }: StepProps & { onCancel: () => void }) => (
  <DialogStep title={title} description={completing(name)} footer={<BackAndCancel {...leave} />}>
    <Waiting>Starting authorization…</Waiting>
  </DialogStep>
);

/**
 * A set failed replaces the code, the link and the spinner with the message and a retry button.
 * While it is undefined the attempt is still running.
 */
interface OAuthWaitingViewProps extends StepProps {
  authorization: OAuthAuthorization;
  /** Why the attempt is over. */
  failed: string | undefined;
  onCancel: () => void;
  onRetry: () => void;
  onOpenExternal: (url: string) => void;
  onCopyText: (text: string) => void;
}

/** The person goes on in the browser; the provider tells when they are done. */
export function OAuthWaitingView({
  title,
  name,
  authorization: { url, instructions },
  failed,
  onRetry,
  onOpenExternal,
  onCopyText,
  ...leave
}: OAuthWaitingViewProps) {
  // One value serves both buttons, so copying the link after the code turns the first button back
  // from "Copied" to "Copy code". The mark has no timer and lasts until the other button is used
  // or the view goes away.
  const [copied, setCopied] = useState<'code' | 'link'>();
  // When a code can be read from the instructions it is shown large with its own copy button, and
  // the instructions themselves are left out. Otherwise they appear as plain text with their line
  // breaks kept.
  const code = deviceCodeFromInstructions(instructions);
  const copy = (what: 'code' | 'link', text: string) => {
    onCopyText(text);
    setCopied(what);
  };
  return (
    <DialogStep title={title} description={completing(name)} footer={<BackAndCancel {...leave} />}>
      {failed !== undefined ? (
        <>
          <Alert variant="destructive">
            <CircleAlert />
            <AlertDescription className="wrap-anywhere">{failed}</AlertDescription>
          </Alert>
          <Button variant="outline" className="self-start" onClick={onRetry}>
            Try again
          </Button>
        </>
      ) : (
        <>
          {code && (
            <div className="on-tint flex items-center justify-between gap-3 rounded-lg bg-state-selected py-3 pr-3 pl-4">
              <div className="grid min-w-0">
                <span className="text-xs text-muted-foreground">Confirmation code</span>
                <span
                  data-qa-id="provider-device-code"
                  className="font-mono text-[22px]/8 font-medium tracking-[0.04em] wrap-anywhere select-all"
                >
                  {code}
                </span>
              </div>
              <Button variant="outline" onClick={() => copy('code', code)}>
                {copied === 'code' ? <Check /> : <Copy />}
                {copied === 'code' ? 'Copied' : 'Copy code'}
              </Button>
            </div>
          )}
          {!code && instructions && <p className="wrap-anywhere whitespace-pre-line">{instructions}</p>}
          {url && (
            <div className="flex gap-2">
              <Button variant="outline" onClick={() => onOpenExternal(url)}>
                <ExternalLink />
                Open browser
              </Button>
              <Button variant="ghost" onClick={() => copy('link', url)}>
                {copied === 'link' ? <Check /> : <Link />}
                {copied === 'link' ? 'Link copied' : 'Copy link'}
              </Button>
            </div>
          )}
          <Waiting>Waiting for authorization…</Waiting>
        </>
      )}
    </DialogStep>
  );
}

/**
 * Here onComplete must reject to report a failure; a promise that resolves counts as connected,
 * and onConnected follows.
 */
interface OAuthCodeFormProps extends StepProps {
  method: AiProviderAuthMethod;
  authorization: OAuthAuthorization;
  onComplete: (code: string) => Promise<void>;
  onConnected: () => void;
  onOpenExternal: (url: string) => void;
}

/** The person brings a code back from the browser. */
export function OAuthCodeForm({
  title,
  name,
  method,
  authorization: { url, instructions },
  onBack,
  onComplete,
  onConnected,
  onOpenExternal,
}: OAuthCodeFormProps) {
  const id = useId();
  const [text, setText] = useState('');
  const [error, setError] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  // Tells the code after the await in submit whether the form is still mounted. It is a ref
  // because a state value would be frozen in the closure of the running call.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again on every mount, not just by the initial value: React's strict mode runs the
    // cleanup once and then the effect again in development, and the ref would otherwise stay
    // false and submit would drop its result.
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);
  const submit = async () => {
    // Spaces and line breaks picked up when copying are cut off, so " abc " is sent as "abc", and
    // input of blanks alone counts as empty.
    const code = text.trim();
    // A second submit during the exchange would send the same code twice, so it is ignored.
    if (isBusy) return;
    if (!code) {
      setError('Authorization code is required');
      return;
    }
    setBusy(true);
    setError(undefined);
    // Both outcomes become one value: undefined for success, a string for failure. A rejection
    // without a usable message falls back to its string form. Success is tested against undefined,
    // not by truthiness, so that even an empty string would still count as a failure.
    const failure = await onComplete(code).then(
      () => undefined,
      (thrown: unknown) => messageOf(thrown) || String(thrown),
    );
    // The person may have left while the host was working. Nothing is then updated, and
    // onConnected is not called for a form that is gone.
    if (!isOpen.current) return;
    setBusy(false);
    setError(failure);
    if (failure === undefined) onConnected();
  };
  return (
    <DialogStep
      title={title}
      description={`Authorize in your browser and paste the authorization code for ${name}.`}
      pending={isBusy}
      onSubmit={() => void submit()}
      footer={
        <>
          <BackButton disabled={isBusy} onClick={onBack} />
          <SubmitButton pending={isBusy} busy="Connecting…">
            Connect
          </SubmitButton>
        </>
      }
    >
      {instructions && <p className="wrap-anywhere whitespace-pre-line">{instructions}</p>}
      {url && (
        <Button variant="outline" className="self-start" onClick={() => onOpenExternal(url)}>
          <ExternalLink />
          Open authorization page
        </Button>
      )}
      <Field>
        <FieldLabel htmlFor={id}>{method.label} authorization code</FieldLabel>
        <Input
          id={id}
          // Where the person goes on, before the button above it.
          autoFocus
          value={text}
          placeholder="Paste authorization code"
          autoComplete="off"
          spellCheck={false}
          disabled={isBusy}
          aria-invalid={error !== undefined}
          onChange={(event) => {
            setText(event.target.value);
            // The message belongs to the text that was submitted, so the first edit removes it
            // together with the invalid mark.
            setError(undefined);
          }}
        />
        <FieldError>{error}</FieldError>
      </Field>
    </DialogStep>
  );
}
