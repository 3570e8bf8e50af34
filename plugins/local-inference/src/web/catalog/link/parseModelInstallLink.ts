/*
 * Turns a page's search values into an install request or a reason for refusal, and that result
 * into a telemetry event. The action is checked first, then the model, then the file, and the
 * first failure decides the reason. The trimmed source travels along in both outcomes, until the
 * telemetry step reduces it to one of three fixed words.
 */
import { LOCAL_INFERENCE_TELEMETRY_EVENTS } from '../../../contracts';

export type ModelInstallLink =
  | {
      kind: 'invalid';
      reason: 'unsupported-action' | 'missing-model' | 'invalid-model' | 'invalid-file';
      source?: string;
    }
  | { kind: 'install'; model: string; file?: string; source?: string };

const KEYS = ['modelAction', 'model', 'file', 'source'];

/**
 * One to 128 characters, the first a letter or digit. A slash fails the pattern; a..b passes it
 * and fails the second check.
 */
const isValidCatalogId = (id: string) => /^[A-Za-z0-9][\w.:-]{0,127}$/.test(id) && !id.includes('..');

/** What a page's search values say of a model to install; nothing where they are about something else. */
export function parseModelInstallLink(search: Readonly<Record<string, string>>): ModelInstallLink | undefined {
  // An empty value counts as present: model= alone is taken for a link and refused for its action.
  if (!KEYS.some((key) => search[key] !== undefined)) return undefined;
  // Blank values become undefined, so with the right action a model of mere blanks is reported as
  // missing, not as invalid.
  const [model, file, source] = ['model', 'file', 'source'].map((key) => search[key]?.trim() || undefined);
  const from = source === undefined ? {} : { source };
  if (search.modelAction !== 'install') return { kind: 'invalid', reason: 'unsupported-action', ...from };
  if (!model) return { kind: 'invalid', reason: 'missing-model', ...from };
  if (!isValidCatalogId(model)) return { kind: 'invalid', reason: 'invalid-model', ...from };
  if (file && !isValidCatalogId(file)) return { kind: 'invalid', reason: 'invalid-file', ...from };
  return { kind: 'install', model, ...(file && { file }), ...from };
}

/** What is told of a link: not which model it names. */
export function modelInstallLinkTelemetry(link: ModelInstallLink): { event: string; data: Record<string, unknown> } {
  const source = link.source === undefined ? 'none' : link.source === 'dot-org' ? 'dot-org' : 'other';
  const { modelInstallLinkReceived, modelInstallLinkRejected } = LOCAL_INFERENCE_TELEMETRY_EVENTS;
  return link.kind === 'install'
    ? { event: modelInstallLinkReceived, data: { hasFile: link.file !== undefined, source } }
    : { event: modelInstallLinkRejected, data: { reason: link.reason, source } };
}
