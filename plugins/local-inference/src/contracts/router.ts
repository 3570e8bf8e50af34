import { sortedFlags } from './flagTexts';
import type { ModelLoadMode, ServerSettings } from './settings';

export const LOOPBACK_HOST = '127.0.0.1';
const ALL_INTERFACES_HOST = '0.0.0.0';

/** How many models the server keeps loaded at once. */
export function modelsMaxFor(modelCount: number, loadMode: ModelLoadMode = 'one'): number {
  return loadMode === 'all' ? modelCount : 1;
}

/** Where the chat proxy listens. */
export function listenHostFor(serveOnLocalNetwork: boolean): string {
  return serveOnLocalNetwork ? ALL_INTERFACES_HOST : LOOPBACK_HOST;
}

/** The arguments of the llama.cpp server. Other computers reach it through the chat proxy only. */
export function buildRouterArguments({
  port,
  apiKeyPath,
  presetPath,
  modelCount,
  settings = {},
}: {
  port: number;
  apiKeyPath: string;
  presetPath: string;
  modelCount: number;
  settings?: ServerSettings;
}): string[] {
  const ownFlags = {
    host: LOOPBACK_HOST,
    port: String(port),
    'api-key-file': apiKeyPath,
    'models-preset': presetPath,
    'models-max': String(modelsMaxFor(modelCount, settings.modelLoadMode)),
    'no-models-autoload': 'true',
    jinja: 'true',
  };
  return [...Object.entries(ownFlags), ...sortedFlags(settings.llamaFlags ?? {})].flatMap(([name, value]) =>
    value === 'true' ? [`--${name}`] : [`--${name}`, value],
  );
}
