/*
 * Collects a provider's key together with the answers to its further prompts, checks them, and
 * hands both to the host. The provider and method first settle a key kind, which picks the wording
 * and the control for the key. Errors come from two sides: problems found here on submit, tied to
 * one field, and the host's error, passed in as a prop. The form stays disabled while the host is
 * pending.
 */
import type { AiProviderAuthMethod, AiProviderInfo } from '@vorn/plugin-core/contracts';
import { Field, FieldError, FieldLabel, Input, Textarea } from '@vorn/ui';
import { type ReactNode, useId, useState } from 'react';
import { BackButton, DialogStep, SubmitButton } from '../DialogStep';
import {
  collectCredentials,
  isAwsAccessKeysMethod,
  isVertexServiceAccountMethod,
  KEY_FIELD,
  localServerProviderIds,
  type PromptValues,
} from '../rules/signInMethods';
import { ApiKeyField } from './ApiKeyField';
import { AuthPromptFields } from './AuthPromptFields';
import { usePromptValues } from './usePromptValues';

interface ProviderCredentialFormProps {
  title: ReactNode;
  provider: AiProviderInfo;
  method: AiProviderAuthMethod;
  pending: boolean;
  /** Why the provider was not connected. */
  error: string | undefined;
  onSubmit: (apiKey: string, metadata: PromptValues) => void;
  onBack: () => void;
}

type KeyKind = 'aws' | 'vertex' | 'local' | 'plain';

/**
 * The two tests on the method come first, so a provider in the local server list would still be
 * treated as aws or vertex if its method matched.
 */
function keyKindOf(providerId: string, method: AiProviderAuthMethod): KeyKind {
  if (isAwsAccessKeysMethod(providerId, method)) return 'aws';
  if (isVertexServiceAccountMethod(providerId, method)) return 'vertex';
  return localServerProviderIds.includes(providerId) ? 'local' : 'plain';
}

/**
 * Only label, placeholder and description depend on the kind; whether an empty key is accepted is
 * decided in collectCredentials.
 */
const wording = (name: string): Record<KeyKind, { label: string; placeholder: string; description: string }> => ({
  aws: {
    label: 'AWS access key ID',
    placeholder: 'AKIA...',
    description: 'Enter the AWS credentials Vorn should use to access Amazon Bedrock.',
  },
  vertex: {
    label: 'Service-account JSON',
    placeholder: 'Paste the complete JSON credentials',
    description: 'Paste your Google Cloud service-account JSON credentials.',
  },
  local: {
    label: `${name} API key (optional)`,
    placeholder: 'Leave empty for local server',
    description: `Connect to your local ${name} server. Leave the API key empty if none is configured.`,
  },
  plain: {
    label: 'API key',
    placeholder: 'sk-...',
    description: `Enter your ${name} API key to use its models.`,
  },
});

/** A key, and whatever else the provider asks for. */
export function ProviderCredentialForm({
  title,
  provider,
  method,
  pending,
  error,
  onSubmit,
  onBack,
}: ProviderCredentialFormProps) {
  const id = useId();
  const [key, setKey] = useState('');
  const { values, change, problem, setProblem, clearProblem } = usePromptValues(method);
  const kind = keyKindOf(provider.id, method);
  const { label, placeholder, description } = wording(provider.name)[kind];
  const keyProblem = problem?.field === KEY_FIELD ? problem.message : undefined;
  // A problem found here hides the host's error, which belongs to an earlier submit. For example,
  // a problem on another prompt leaves both keyProblem and hostError undefined, and the key isn't
  // marked.
  const hostError = problem ? undefined : error;
  // A host error marks the key field as invalid too, although its text stands below all the
  // fields.
  const invalid = Boolean(keyProblem ?? hostError);

  const submit = () => {
    if (pending) return;
    const collected = collectCredentials(provider.id, method, key, values);
    if ('problem' in collected) return setProblem(collected.problem);
    // Has to be cleared before the host is called: a problem left standing would hide the error
    // the host may answer with.
    setProblem(undefined);
    return onSubmit(collected.apiKey, collected.metadata);
  };
  const changeKey = (text: string) => {
    setKey(text);
    // Removes only a problem of the key itself; one on another prompt stays until that prompt is
    // edited or the form is submitted again.
    clearProblem(KEY_FIELD);
  };
  const control = { id, value: key, placeholder, disabled: pending };
  // The plain input and the textarea report a DOM event, whereas ApiKeyField hands over the text,
  // so these two get an adapter around changeKey.
  const plainControl = {
    ...control,
    'aria-invalid': invalid,
    autoComplete: 'off',
    spellCheck: false,
    onChange: (event: { target: { value: string } }) => changeKey(event.target.value),
  };
  return (
    <DialogStep
      pending={pending}
      title={title}
      description={description}
      onSubmit={submit}
      footer={
        <>
          <BackButton disabled={pending} onClick={onBack} />
          <SubmitButton pending={pending} busy="Connecting…">
            Connect
          </SubmitButton>
        </>
      }
    >
      <Field>
        <FieldLabel htmlFor={id}>{label}</FieldLabel>
        {kind === 'aws' && <Input {...plainControl} />}
        {kind === 'vertex' && <Textarea {...plainControl} className="max-h-48 min-h-28 font-mono text-xs" />}
        {(kind === 'local' || kind === 'plain') && <ApiKeyField {...control} invalid={invalid} onChange={changeKey} />}
        <FieldError>{keyProblem}</FieldError>
      </Field>
      <AuthPromptFields
        providerId={provider.id}
        method={method}
        values={values}
        problem={problem}
        disabled={pending}
        onChange={change}
      />
      {hostError && <FieldError className="-mt-2">{hostError}</FieldError>}
    </DialogStep>
  );
}
