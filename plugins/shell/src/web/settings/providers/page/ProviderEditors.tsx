/*
 * Holds what an opened provider row can contain: a form for a new API key, a form for a custom
 * provider, and a plain account of credentials that come from elsewhere. The two forms keep only
 * their own input problems and hand a finished value to onSubmit; pending and error come back from
 * the caller as props. The custom form first reads the stored record, and reads it again at
 * submission to find out whether it has changed in between. The account of credentials asks which
 * of the provider's environment variables are present and lists those.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { type AiProviderInfo, type CustomAiProvider, modelsObject } from '@vorn/plugin-core/contracts';
import { Button, Field, FieldError, FieldLabel, SkeletonText } from '@vorn/ui';
import { useEffect, useId, useRef, useState } from 'react';
import { submitting } from '../../submitting';
import { CustomProviderDialog } from '../custom/CustomProviderDialog';
import { SubmitButton } from '../DialogStep';
import { ApiKeyField } from '../sign-in/ApiKeyField';
import { useKeyboardWithin } from '../useKeyboardWithin';

/**
 * Value is what the form yields: a trimmed key in one editor, a whole provider record in the
 * other.
 */
interface EditorProps<Value> {
  provider: AiProviderInfo;
  pending: boolean;
  error: string | undefined;
  onSubmit: (value: Value) => void;
  onClose: () => void;
}

/** Takes a new key. The stored one is never shown. */
export function ApiKeyEditor({ provider, pending, error, onSubmit, onClose }: EditorProps<string>) {
  const id = useId();
  const [key, setKey] = useState('');
  const [problem, setProblem] = useState<string>();
  const form = useRef<HTMLFormElement>(null);
  useKeyboardWithin(form, pending);
  // The form's own problem goes first: a key that was found empty has not been sent, so the
  // caller's error belongs to an earlier attempt.
  const shownError = problem ?? error;
  const submit = () => {
    if (pending) return;
    const newKey = key.trim();
    // Blanks alone count as empty: "  " is trimmed to nothing, sets the problem and never reaches
    // onSubmit. A real key clears the problem before it is sent.
    setProblem(newKey ? undefined : 'API key is required');
    if (newKey) onSubmit(newKey);
  };
  return (
    <form ref={form} noValidate className="grid gap-4" onSubmit={submitting(submit)}>
      <div>
        <h3 className="font-medium">Edit {provider.name}</h3>
        <p className="mt-1 leading-snug text-muted-foreground">Replace the stored API key.</p>
      </div>
      <Field>
        <FieldLabel htmlFor={id}>API key</FieldLabel>
        <div className="flex flex-wrap gap-2">
          <div className="min-w-40 flex-1">
            <ApiKeyField
              id={id}
              autoFocus
              value={key}
              placeholder="Enter a new API key"
              disabled={pending}
              invalid={shownError !== undefined}
              onChange={(text) => {
                setKey(text);
                // Typing takes back only the form's own problem. The caller's error stays until
                // the caller drops it.
                setProblem(undefined);
              }}
            />
          </div>
          <Button variant="ghost" disabled={pending} onClick={onClose}>
            Cancel
          </Button>
          <SubmitButton variant="outline" pending={pending} busy="Saving…">
            Save key
          </SubmitButton>
        </div>
        <FieldError>{shownError}</FieldError>
      </Field>
    </form>
  );
}

/** What the configuration says of a provider. Its key lies elsewhere. */
const writtenIn = (provider: CustomAiProvider | null) => JSON.stringify({ ...provider, apiKey: undefined });

/** Reads the stored provider, then shows its form. */
export function CustomProviderEditor({
  provider: { id, name },
  blockedIds,
  pending,
  error,
  onSubmit,
  onClose,
}: EditorProps<CustomAiProvider> & { blockedIds: readonly string[] }) {
  const models = useDomainObject(modelsObject);
  // Undefined while the first answer is awaited. A null record means there is nothing to edit
  // here, which is told apart from a reading that failed.
  const [read, setRead] = useState<{ stored: CustomAiProvider | null } | { failure: string }>();
  const [isOutdated, setIsOutdated] = useState(false);
  // Without a models object the reading resolves to null, and the effect runs again once there is
  // one. The flag drops an answer that arrives after the id has changed or the editor has closed.
  useEffect(() => {
    let isCurrent = true;
    const reading = models?.methods.customAiProvider({ aiProviderId: id }) ?? Promise.resolve(null);
    reading.then(
      (stored) => isCurrent && setRead({ stored }),
      (failure: unknown) => isCurrent && setRead({ failure: messageOf(failure) }),
    );
    return () => {
      isCurrent = false;
    };
  }, [models, id]);

  if (!read) {
    return (
      <div role="status" aria-label="Loading the provider" className="grid animate-late gap-2">
        <SkeletonText className="w-48" />
        <SkeletonText className="w-80 max-w-full" />
      </div>
    );
  }
  if ('failure' in read || !read.stored) {
    return (
      <div className="flex items-center justify-between gap-4">
        <p role="alert">{'failure' in read ? read.failure : `${name} can't be edited here.`}</p>
        <Button variant="outline" size="sm" onClick={onClose}>
          Close
        </Button>
      </div>
    );
  }
  const { stored } = read;
  /** The form knows nothing of what was written into the file since, and would undo it. */
  const submit = async (provider: CustomAiProvider) => {
    // Reads once more just before saving. If that reading fails, the record from the opening
    // stands in for it, the comparison holds and the submission goes on.
    const present = models ? await models.methods.customAiProvider({ aiProviderId: id }).catch(() => stored) : stored;
    // Compared as JSON, where an undefined apiKey is left out, so a different key does not count
    // as a change. A record deleted meanwhile is null, which spreads to {} and therefore differs
    // from the stored one.
    const isSame = writtenIn(present) === writtenIn(stored);
    setIsOutdated(!isSame);
    if (isSame) onSubmit(provider);
  };
  const shownError = isOutdated
    ? `Nothing was saved: ${name} has been changed elsewhere since you opened this form. Open it again to see how it is now.`
    : error;
  return (
    <CustomProviderDialog
      layout="inline"
      existing={stored}
      {...{ blockedIds, pending }}
      error={shownError}
      onSubmit={(provider) => void submit(provider)}
      onCancel={onClose}
    />
  );
}

/** Where the credentials come from that the program does not keep itself. */
export function EnvProviderDetails({ provider: { name, source, env } }: { provider: AiProviderInfo }) {
  const models = useDomainObject(modelsObject);
  const [present, setPresent] = useState<readonly string[]>([]);
  // Joined into one string because effects compare dependencies by identity: a new array with the
  // same names would ask again, an equal string does not.
  const names = env.join(' ');
  useEffect(() => {
    // Splitting an empty string yields one empty name, so a provider without variables has to stop
    // here.
    if (!names) return undefined;
    let isCurrent = true;
    // Without an answer none is called present.
    models?.methods.presentEnv({ names: names.split(' ') }).then(
      (answer) => isCurrent && setPresent(answer.names),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [models, names]);
  return (
    <div>
      <p>
        {source === 'env'
          ? `${name} is connected using these environment variables.`
          : `${name} is connected using credentials already available on this machine, not a stored API key.`}
      </p>
      {present.length > 0 && (
        <ul className="mt-2 font-mono text-xs">
          {present.map((variable) => (
            <li key={variable}>{variable}</li>
          ))}
        </ul>
      )}
    </div>
  );
}
