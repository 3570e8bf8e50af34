/*
 * Draws the questions a sign-in method asks beside its key and reports each answer upward.
 * AuthPromptFields filters the method's prompts against the current answers, wraps each one left
 * in a labelled field, and leaves the choice of control to PromptControl: a select, a secret field
 * or a plain input. No answer is kept here. The parent owns the values and the problem, and gets
 * every edit as a prompt key with its new text.
 */
import type { AiProviderAuthMethod, AuthPrompt } from '@vorn/plugin-core/contracts';
import {
  Field,
  FieldError,
  FieldLabel,
  Input,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '@vorn/ui';
import { useId } from 'react';
import {
  type FieldProblem,
  isPromptShown,
  isSecretPrompt,
  promptLabel,
  promptOptionLabel,
  promptPlaceholder,
  type PromptValues,
} from '../rules/signInMethods';
import { ApiKeyField } from './ApiKeyField';

interface AuthPromptFieldsProps {
  providerId: string;
  method: AiProviderAuthMethod;
  values: PromptValues;
  problem: FieldProblem | undefined;
  disabled?: boolean;
  onChange: (key: string, value: string) => void;
}

interface PromptControlProps extends Omit<AuthPromptFieldsProps, 'values' | 'problem'> {
  prompt: AuthPrompt;
  id: string;
  value: string;
  invalid: boolean;
}

function PromptControl({
  providerId,
  method,
  prompt,
  id,
  value,
  invalid,
  disabled = false,
  onChange,
}: PromptControlProps) {
  const change = (text: string) => onChange(prompt.key, text);
  if (prompt.type === 'select') {
    // Both the trigger and the list read this map, so a chosen option has the same label in either
    // place.
    const labels = Object.fromEntries(
      prompt.options.map((option) => [option.value, promptOptionLabel(providerId, prompt.key, option)]),
    );
    // An empty answer goes in as null, meaning nothing is chosen yet, and a null coming back is
    // dropped, so the parent only ever receives text.
    return (
      <Select value={value || null} disabled={disabled} onValueChange={(chosen) => chosen !== null && change(chosen)}>
        <SelectTrigger id={id} aria-invalid={invalid} className="w-full">
          <SelectValue>{(chosen: string | null) => labels[chosen ?? ''] ?? 'Select an option'}</SelectValue>
        </SelectTrigger>
        <SelectContent>
          {prompt.options.map((option) => (
            <SelectItem key={option.value} value={option.value}>
              {labels[option.value]}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    );
  }
  const control = { id, value, disabled, placeholder: promptPlaceholder(providerId, prompt) };
  if (isSecretPrompt(providerId, method, prompt)) {
    return <ApiKeyField {...control} invalid={invalid} onChange={change} />;
  }
  return (
    <Input
      {...control}
      aria-invalid={invalid}
      autoComplete="off"
      spellCheck={false}
      onChange={(event) => change(event.target.value)}
    />
  );
}

/** What a provider asks beside the key, as far as the answers so far call for it. */
export function AuthPromptFields({ values, problem, ...props }: AuthPromptFieldsProps) {
  const id = useId();
  // Filtered anew on each render, so one answer can reveal or hide another question at once. A
  // hidden question's answer stays in the parent's values.
  const prompts = (props.method.prompts ?? []).filter((prompt) => isPromptShown(prompt, values));
  return prompts.map((prompt) => {
    // At most one problem exists at a time, and only the prompt whose key it names is marked.
    const error = problem?.field === prompt.key ? problem.message : undefined;
    const controlId = `${id}-${prompt.key}`;
    return (
      <Field key={prompt.key}>
        <FieldLabel htmlFor={controlId}>{promptLabel(props.providerId, prompt)}</FieldLabel>
        <PromptControl
          {...props}
          prompt={prompt}
          id={controlId}
          value={values[prompt.key] ?? ''}
          invalid={error !== undefined}
        />
        <FieldError>{error}</FieldError>
      </Field>
    );
  });
}
