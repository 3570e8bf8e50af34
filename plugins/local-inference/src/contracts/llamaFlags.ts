import { z } from 'zod';

/** What the server decides itself: where it listens and which models it serves. */
export const reservedLlamaFlags: ReadonlySet<string> = new Set([
  'alias',
  'api-key',
  'api-key-file',
  'hf',
  'hf-file',
  'hf-file-draft',
  'hf-repo',
  'hf-repo-draft',
  'hf-token',
  'host',
  'm',
  'mmproj-url',
  'model',
  'model-url',
  'models-dir',
  'models-max',
  'models-preset',
  'port',
]);

/** What the whole server always gets in one way, and single models may set. */
export const serverReservedLlamaFlags: ReadonlySet<string> = new Set([
  'jinja',
  'models-autoload',
  'no-jinja',
  'no-models-autoload',
]);

/** Flags that users reach through the server's own settings. */
const SERVER_SETTINGS: Readonly<Record<string, string>> = { 'models-max': 'models kept loaded', port: 'port' };

const cannotOverride = (name: string) => `Cannot override reserved llama.cpp flag "${name}".`;

export function reservedFlagMessage(name: string): string {
  const setting = SERVER_SETTINGS[name];
  return setting ? `Set ${setting} in Server settings, not as a llama.cpp flag.` : cannotOverride(name);
}

export function isReservedLlamaFlag(name: string): boolean {
  return reservedLlamaFlags.has(name);
}

export function isSingleLineValue(value: string): boolean {
  return /^[^\r\n]+$/.test(value);
}

const FLAG_NAME = /^[a-z][a-z\d-]*$/;
const MULTIPLE_LINES = 'llama.cpp flag values must be a single line.';

export const LlamaFlagName = z.string().regex(FLAG_NAME);
const LlamaFlagValue = z.string().trim().min(1).max(4096).refine(isSingleLineValue, MULTIPLE_LINES);

/** By the flag's name without its hyphens; a flag that needs no value has "true". */
export const LlamaFlags = z.record(LlamaFlagName, LlamaFlagValue);
export type LlamaFlags = z.infer<typeof LlamaFlags>;

type Failure = { ok: false; error: string };
export type FlagCheck = { ok: true; key: string; value: string } | Failure;
export type FlagsResult = { ok: true; flags: LlamaFlags } | Failure;

const fail = (error: string): Failure => ({ ok: false, error });

/** The name as llama.cpp writes it: people also write `Ctx_Size`. */
export function normalizeFlagName(name: string): string {
  return name.trim().toLowerCase().replaceAll('_', '-');
}

/** Whether a single model may have the flag. */
export function validateLlamaFlag(name: string, text: string): FlagCheck {
  const [key, value] = [normalizeFlagName(name), text.trim()];
  if (key === '' || value === '') return fail('Flag name and value are both required.');
  if (!isSingleLineValue(value)) return fail(MULTIPLE_LINES);
  if (!FLAG_NAME.test(key)) return fail('Each llama.cpp flag name must be like "n-gpu-layers".');
  return isReservedLlamaFlag(key) ? fail(reservedFlagMessage(key)) : { ok: true, key, value };
}

/** Whether the whole server may have the flag. */
export function validateServerLlamaFlag(name: string, value: string): FlagCheck {
  const check = validateLlamaFlag(name, value);
  return check.ok && serverReservedLlamaFlags.has(check.key) ? fail(cannotOverride(check.key)) : check;
}

export function collectLlamaFlags(pairs: readonly { key: string; value: string }[]): FlagsResult {
  const flags = new Map<string, string>();
  for (const pair of pairs) {
    const check = validateLlamaFlag(pair.key, pair.value);
    if (!check.ok) return check;
    if (flags.has(check.key)) return fail(`llama.cpp flag "${check.key}" is set more than once.`);
    flags.set(check.key, check.value);
  }
  return { ok: true, flags: Object.fromEntries(flags) };
}
