/*
 * Turns a stored custom provider into editable form values and back into a record that can be
 * stored. On the way in, missing options get defaults and each header and model gets a row id; on
 * the way out, entries typed but not added are joined in, the whole is checked, and either a
 * provider or one problem with its place comes back. The checks here give messages meant for
 * people, and the schema has the last word. Nothing here keeps state, and the forms passed in are
 * not changed.
 */
import { type CUSTOM_PROVIDER_API_FORMATS, CustomAiProvider } from '@vorn/plugin-core/contracts';
import { firstDuplicate, type HeaderEntry, isHttpUrl, validateProviderHeaders } from '../rules/customProviderRules';

export type ApiFormat = (typeof CUSTOM_PROVIDER_API_FORMATS)[number];

/**
 * A model as the form holds it. Fields without an input are carried along all the same, since
 * saving builds the record anew from these entries and would lose whatever is missing here.
 */
export interface ModelEntry {
  id: string;
  /** The display name of a stored model. */
  name?: string | undefined;
  reasoning: boolean;
  supportsImages: boolean;
  /** Stored figures that the form does not show. */
  contextWindow?: number | undefined;
  maxOutputTokens?: number | undefined;
}

/** A row is told apart from others by its own id: what it holds may change or repeat. */
export type Row<Entry> = Entry & { rowId: string };

/**
 * Treated as immutable: changes replace the object and its arrays, which lets the empty values
 * below be shared between forms.
 */
export interface CustomProviderForm {
  name: string;
  apiFormat: ApiFormat;
  baseURL: string;
  apiKey: string;
  headers: Row<HeaderEntry>[];
  models: Row<ModelEntry>[];
  /** Typed and not added yet. */
  newModel: ModelEntry;
  newHeader: HeaderEntry;
}

export const emptyModel: ModelEntry = { id: '', reasoning: false, supportsImages: false };
export const emptyHeader: HeaderEntry = { key: '', value: '' };

/**
 * `rowId` comes after the spread, so a fresh id wins even if the entry already carries one.
 */
export const newRow = <Entry>(entry: Entry): Row<Entry> => ({ ...entry, rowId: crypto.randomUUID() });

export const emptyForm: CustomProviderForm = {
  name: '',
  apiFormat: 'openai-compatible',
  baseURL: '',
  apiKey: '',
  headers: [],
  models: [],
  newModel: emptyModel,
  newHeader: emptyHeader,
};

/** A stored key is never shown, so its field is empty. */
export function formFromCustomProvider(provider: CustomAiProvider): CustomProviderForm {
  // A record may lack its format and headers; the format then falls back to that of an empty form
  // and the headers to no rows.
  const { name, apiFormat = emptyForm.apiFormat, baseUrl, headers = {}, models } = provider;
  return {
    ...emptyForm,
    name,
    apiFormat,
    baseURL: baseUrl,
    headers: Object.entries(headers).map(([key, value]) => newRow({ key, value })),
    models: models.map(({ modelId, reasoning = false, attachments = false, ...model }) =>
      newRow({
        id: modelId,
        name: model.name,
        reasoning,
        supportsImages: attachments,
        contextWindow: model.contextWindow,
        maxOutputTokens: model.maxOutputTokens,
      }),
    ),
  };
}

export const duplicateModelProblem = (id: string): string => `Model ID "${id}" is already added`;

export type FormPlace = 'name' | 'baseURL' | 'model' | 'header' | 'form';
type Problem = { place: FormPlace; message: string };
/**
 * Told apart by whether `provider` is in the object, so a problem must not carry that key.
 */
type Checked = { provider: CustomAiProvider } | Problem;

/** What the form says, with what was typed and not added. Or the first thing that is wrong, and where. */
export function checkCustomProvider(
  form: CustomProviderForm,
  aiProviderId: string,
  apiKey: string | undefined,
): Checked {
  const { newModel, newHeader } = form;
  // A blank ID means nothing was begun, even if a box is ticked, and the line is ignored.
  // Otherwise it counts as if it had been added: with "a" in the list and " b " typed, the IDs
  // checked are "a" and "b".
  const models = newModel.id.trim() ? [...form.models, { ...newModel, id: newModel.id.trim() }] : form.models;
  // Checked here again, because the typed model has not been through the table's own check.
  const duplicate = firstDuplicate(models.map(({ id }) => id));
  if (duplicate !== undefined) return { place: 'model', message: duplicateModelProblem(duplicate) };
  // One half is enough to count, so a name without a value goes to validation instead of being
  // dropped here without a word.
  const headers = newHeader.key.trim() || newHeader.value.trim() ? [...form.headers, newHeader] : form.headers;
  const headerProblem = validateProviderHeaders(headers);
  if (headerProblem) return { place: 'header', message: headerProblem };
  return buildCustomProvider({ ...form, headers, models }, aiProviderId, apiKey);
}

type Entered = Pick<CustomProviderForm, 'name' | 'apiFormat' | 'baseURL'> & {
  headers: readonly HeaderEntry[];
  models: readonly ModelEntry[];
};

/** The record to store, or what is wrong. */
function buildCustomProvider(form: Entered, aiProviderId: string, apiKey?: string): Checked {
  // The checks run in a fixed order and the first failure is the answer: name, then base URL, then
  // models. Duplicate models and header problems have been reported before this point.
  const name = form.name.trim();
  const baseUrl = form.baseURL.trim();
  const models = form.models.filter(({ id }) => id.trim());
  if (!name) return { place: 'name', message: 'Enter a provider name' };
  if (!isHttpUrl(baseUrl)) return { place: 'baseURL', message: 'Base URL must start with http:// or https://' };
  if (models.length === 0) return { place: 'model', message: 'At least one model is required' };
  const headers = form.headers.map(({ key, value }) => [key.trim(), value.trim()] as const);
  // Optional parts are spread in only when present, so the record has no keys holding undefined.
  // The key is tested against undefined and not for being empty: an empty string passes through,
  // and that is how a removal differs from leaving the key alone. A model without a display name
  // takes its ID, so "b" is stored with the name "b".
  const record = {
    aiProviderId,
    name,
    baseUrl,
    apiFormat: form.apiFormat,
    ...(apiKey !== undefined && { apiKey }),
    ...(headers.length > 0 && { headers: Object.fromEntries(headers.filter(([key, value]) => key && value)) }),
    models: models.map(({ id, name: shownName, reasoning, supportsImages, contextWindow, maxOutputTokens }) => ({
      modelId: id.trim(),
      name: shownName ?? id.trim(),
      reasoning,
      attachments: supportsImages,
      ...(contextWindow && { contextWindow }),
      ...(maxOutputTokens && { maxOutputTokens }),
    })),
  };
  const { data, error } = CustomAiProvider.safeParse(record);
  // Only the first issue is reported. Its path counts positions in `record.models`, so that list
  // has to be passed on and not the form's, from which blank IDs were filtered out.
  return data ? { provider: data } : problemAt(error?.issues[0]?.path ?? [], record.models);
}

/** The schema's own messages are for developers. */
function problemAt(path: readonly PropertyKey[], models: readonly { modelId: string }[]): Problem {
  // For a path such as `['models', 2, 'modelId']` the field is "models" and the position 2, which
  // picks the third model for the message.
  const [field, position] = path;
  if (field === 'name') return { place: 'name', message: 'The provider name can have at most 200 characters' };
  if (field === 'baseUrl') return { place: 'baseURL', message: 'The base URL is not a complete web address' };
  if (field === 'models') {
    const { modelId = '' } = models[Number(position)] ?? {};
    const message = `The model ID "${modelId.slice(0, 40)}…" is too long. It can have at most 200 characters`;
    return { place: 'model', message };
  }
  // A problem that belongs to no single input is shown at the foot of the form.
  return { place: 'form', message: 'Invalid custom AI provider' };
}
