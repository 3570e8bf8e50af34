/*
 * Holds the rules for signing in to a provider: which methods it has, which prompts a method
 * shows, how they are worded and what gets sent. A form starts from defaultPromptValues, asks
 * isPromptShown for each prompt as values change, and ends with collectCredentials. That function
 * checks the key first, then lets collectAnswers check the prompts, and returns either the
 * credentials or the first problem with its field. Provider-specific cases hang on
 * isAwsAccessKeysMethod and isVertexServiceAccountMethod, which the optional, secret and final
 * checks share. Nothing here keeps state.
 */
import type { AiProviderAuthMethod, AiProviderInfo, AuthPrompt } from '@vorn/plugin-core/contracts';

type TextPrompt = Extract<AuthPrompt, { type: 'text' }>;

const textPrompt = (key: string, message: string, placeholder: string): TextPrompt => ({
  type: 'text',
  key,
  message,
  placeholder,
});

/** What providers ask for when the agent does not say it. */
const BUILT_IN_METHODS: Readonly<Record<string, AiProviderAuthMethod[]>> = {
  'amazon-bedrock': [
    {
      type: 'api',
      label: 'AWS access keys',
      prompts: [
        textPrompt('secretAccessKey', 'AWS secret access key', 'Secret access key'),
        textPrompt('sessionToken', 'AWS session token (optional)', 'Session token for temporary credentials'),
        textPrompt('region', 'AWS region', 'e.g. us-east-1'),
      ],
    },
    { type: 'api', label: 'Bedrock API key' },
  ],
  'google-vertex': [
    {
      type: 'api',
      label: 'Google Cloud service account',
      prompts: [
        textPrompt('project', 'Google Cloud project ID (optional)', 'Uses project_id from the JSON by default'),
        textPrompt('location', 'Vertex AI location', 'e.g. us-central1 or global'),
      ],
    },
  ],
};
/**
 * One array shared by every provider that falls back to it, so callers must not change it.
 */
const API_KEY_ONLY: AiProviderAuthMethod[] = [{ type: 'api', label: 'API key' }];

/** Servers on the person's own machine. They need no key. */
export const localServerProviderIds: readonly string[] = ['lmstudio', 'atomic-chat', 'ollama'];

/** The ways to sign in, at least one. A method's position is its number in the calls. */
export function providerAuthMethods({
  id,
  authMethods = [],
}: Pick<AiProviderInfo, 'id' | 'authMethods'>): AiProviderAuthMethod[] {
  // Methods that come with the provider replace the built-in ones entirely; the two are never
  // merged.
  if (authMethods.length > 0) return authMethods;
  // hasOwn keeps an id such as "constructor" from finding a member that the object inherits.
  return (Object.hasOwn(BUILT_IN_METHODS, id) ? BUILT_IN_METHODS[id] : undefined) ?? API_KEY_ONLY;
}

export const hasPrompts = ({ prompts = [] }: AiProviderAuthMethod): boolean => prompts.length > 0;

export function isAwsAccessKeysMethod(providerId: string, { prompts = [] }: AiProviderAuthMethod): boolean {
  // Bedrock also has a plain API key method of the same type, so the prompt for the secret key is
  // what tells them apart.
  return providerId === 'amazon-bedrock' && prompts.some(({ key }) => key === 'secretAccessKey');
}

export function isVertexServiceAccountMethod(providerId: string, { type }: AiProviderAuthMethod): boolean {
  // The type is enough here: a key method of this provider takes the JSON text of a service
  // account in the key field.
  return providerId === 'google-vertex' && type === 'api';
}

export type PromptValues = Readonly<Record<string, string>>;

export function isPromptShown({ when }: Pick<AuthPrompt, 'when'>, values: PromptValues): boolean {
  if (!when) return true;
  // Comparing two booleans covers both operators: eq shows the prompt when the values match, neq
  // when they differ. A missing value reads as an empty string, so neq 'a' holds for a question
  // not answered yet.
  return ((values[when.key] ?? '') === when.value) === (when.op === 'eq');
}

/** A select stands on its first option from the start. */
export function defaultPromptValues(prompts: readonly AuthPrompt[] = []): PromptValues {
  const chosen = prompts.flatMap((prompt) => {
    // Text prompts and selects without options add no entry, which later reads as an empty answer.
    const first = prompt.type === 'select' ? prompt.options[0] : undefined;
    return first ? [[prompt.key, first.value] as const] : [];
  });
  return Object.fromEntries(chosen);
}

export function isOptionalPrompt(
  providerId: string,
  method: AiProviderAuthMethod,
  { key }: Pick<AuthPrompt, 'key'>,
): boolean {
  // Each key is optional only for its own provider, so a prompt called "project" elsewhere must
  // still be answered.
  return (
    (key === 'sessionToken' && isAwsAccessKeysMethod(providerId, method)) ||
    (key === 'project' && isVertexServiceAccountMethod(providerId, method)) ||
    (key === 'role' && providerId === 'snowflake-cortex')
  );
}

export function isSecretPrompt(
  providerId: string,
  method: AiProviderAuthMethod,
  { key }: Pick<AuthPrompt, 'key'>,
): boolean {
  return (key === 'secretAccessKey' || key === 'sessionToken') && isAwsAccessKeysMethod(providerId, method);
}

interface PromptWording {
  label: string;
  placeholder?: string;
  options?: Readonly<Record<string, string>>;
}

const AZURE_WORDING: Readonly<Record<string, PromptWording>> = {
  endpointType: {
    label: 'Azure endpoint configuration',
    options: {
      resourceName: 'Resource name (Build the endpoint from your Azure resource name)',
      baseURL: 'Full endpoint URL (Use a custom Azure OpenAI endpoint)',
    },
  },
  resourceName: { label: 'Azure resource name', placeholder: 'e.g. my-models' },
  baseURL: { label: 'Azure OpenAI endpoint URL', placeholder: 'e.g. https://my-models.openai.azure.com/openai' },
};

/**
 * Other providers get undefined and so keep the wording that came with the prompt.
 */
const ownWording = (providerId: string, key: string): PromptWording | undefined =>
  providerId === 'azure' && Object.hasOwn(AZURE_WORDING, key) ? AZURE_WORDING[key] : undefined;

export const promptLabel = (providerId: string, { key, message }: Pick<AuthPrompt, 'key' | 'message'>): string =>
  ownWording(providerId, key)?.label ?? message;

export function promptPlaceholder(providerId: string, prompt: AuthPrompt): string | undefined {
  if (prompt.type === 'select') return undefined;
  return ownWording(providerId, prompt.key)?.placeholder ?? prompt.placeholder;
}

export function promptOptionLabel(
  providerId: string,
  promptKey: string,
  { label, value, hint }: { label: string; value: string; hint?: string | undefined },
): string {
  // An own text replaces label and hint together. Otherwise "Name" with hint "h" becomes "Name
  // (h)", and an empty hint adds no brackets.
  return ownWording(providerId, promptKey)?.options?.[value] ?? (hint ? `${label} (${hint})` : label);
}

/** What is known of a Google service account, or nothing when the text is none. */
export function parseServiceAccountJson(text: string): { projectId: string } | undefined {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return undefined;
  }
  // typeof null is also 'object', so null needs its own check before the fields are read. An array
  // passes here and fails on the type below.
  if (typeof value !== 'object' || value === null) return undefined;
  const account = value as Record<string, unknown>;
  // Gives '' for a field that is missing, blank or not a string, so a number as private_key counts
  // as absent.
  const filled = (key: string) => (typeof account[key] === 'string' ? account[key].trim() : '');
  if (account.type !== 'service_account' || !filled('client_email') || !filled('private_key')) return undefined;
  // An empty projectId is allowed here; collectCredentials then demands the project prompt
  // instead.
  return { projectId: filled('project_id') };
}

/** The code that the person confirms in the browser. */
export const deviceCodeFromInstructions = (instructions: string): string | undefined =>
  /enter code:\s*(\S+)/i.exec(instructions)?.[1];

/** What is wrong with which field. */
export interface FieldProblem {
  field: string;
  message: string;
}

/** The answers to send: what is shown and filled. Or the first question that lacks one. */
export function collectAnswers(
  providerId: string,
  method: AiProviderAuthMethod,
  values: PromptValues,
): { answers: PromptValues } | { problem: FieldProblem } {
  const answers: Record<string, string> = {};
  for (const prompt of method.prompts ?? []) {
    // A hidden prompt is skipped even if it still holds a value from an earlier choice, so stale
    // text is neither sent nor required.
    if (!isPromptShown(prompt, values)) continue;
    const answer = (values[prompt.key] ?? '').trim();
    if (answer !== '') answers[prompt.key] = answer;
    else if (!isOptionalPrompt(providerId, method, prompt)) {
      // Stops at the first gap in prompt order, so the person sees one problem at a time.
      return { problem: { field: prompt.key, message: `${promptLabel(providerId, prompt)} is required` } };
    }
  }
  return { answers };
}

/** The field of the key itself; no prompt has this name. */
export const KEY_FIELD = '';

/** The key and what goes with it, or the first thing that is wrong. */
export function collectCredentials(
  providerId: string,
  method: AiProviderAuthMethod,
  keyText: string,
  values: PromptValues,
): { apiKey: string; metadata: PromptValues } | { problem: FieldProblem } {
  const isAws = isAwsAccessKeysMethod(providerId, method);
  const isVertex = isVertexServiceAccountMethod(providerId, method);
  const problem = (field: string, message: string) => ({ problem: { field, message } });

  // A local server needs no key, so a blank field becomes 'local' and passes the check below. A
  // key that was typed still wins.
  const apiKey = keyText.trim() || (localServerProviderIds.includes(providerId) ? 'local' : '');
  if (apiKey === '') {
    // The key field holds something different for each method, so the message names what is
    // expected in it.
    const name = isAws ? 'AWS access key ID' : isVertex ? 'Service-account JSON' : 'API key';
    return problem(KEY_FIELD, `${name} is required`);
  }
  // Only validity and the project id are taken from the parsed JSON; apiKey remains the whole
  // trimmed text.
  const account = isVertex ? parseServiceAccountJson(apiKey) : undefined;
  if (isVertex && !account) return problem(KEY_FIELD, 'Enter valid service-account JSON credentials');

  const collected = collectAnswers(providerId, method, values);
  if ('problem' in collected) return collected;
  const { answers } = collected;
  // The project prompt is optional only because the JSON can supply the id. If project_id is blank
  // and the prompt is too, the problem points at the prompt, not at the key.
  if (account && !account.projectId && !answers.project) {
    return problem('project', 'The credentials must include project_id or a project ID override');
  }
  // Set only for the two special methods, and spread last below so that no answer named authType
  // can override it.
  const authType: PromptValues = isAws ? { authType: 'accessKey' } : isVertex ? { authType: 'serviceAccount' } : {};
  return { apiKey, metadata: { ...answers, ...authType } };
}
