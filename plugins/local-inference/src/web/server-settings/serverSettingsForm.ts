import type { ModelLoadMode, ServerSettings } from '../../contracts';

export interface ServerSettingsValues {
  /** As it was typed. */
  port: string;
  modelLoadMode: ModelLoadMode;
  serveOnLocalNetwork: boolean;
}

export const serverSettingsFormValues = ({
  port,
  modelLoadMode = 'one',
  serveOnLocalNetwork = false,
}: ServerSettings): ServerSettingsValues => ({ port: port?.toString() ?? '', modelLoadMode, serveOnLocalNetwork });

export type IntegerResult = { ok: true; value: number | undefined } | { ok: false; error: string };

/** Reads a number that may be left out. */
export function parseIntegerField(text: string, min: number, max: number, message: string): IntegerResult {
  if (text.trim() === '') return { ok: true, value: undefined };
  const value = Number(text);
  return Number.isInteger(value) && value >= min && value <= max ? { ok: true, value } : { ok: false, error: message };
}

export const parsePort = (text: string): IntegerResult =>
  parseIntegerField(text, 1, 65_535, 'Server port must be an integer from 1 to 65535.');

/** What is stored for these values; nothing where the same is stored already. */
export function changedSettings(
  { modelLoadMode, serveOnLocalNetwork }: ServerSettingsValues,
  port: number | undefined,
  stored: ServerSettings,
): ServerSettings | undefined {
  const before = serverSettingsFormValues(stored);
  const isSame =
    port === stored.port &&
    modelLoadMode === before.modelLoadMode &&
    serveOnLocalNetwork === before.serveOnLocalNetwork;
  if (isSame) return undefined;
  return {
    ...(port !== undefined && { port }),
    ...(modelLoadMode === 'all' && { modelLoadMode }),
    ...(serveOnLocalNetwork && { serveOnLocalNetwork }),
    // Set by other means, and none of this form's affair.
    ...(stored.llamaFlags && { llamaFlags: stored.llamaFlags }),
  };
}
