import { createValue } from '@vorn/kernel';
import type { AiProviderImplementation, ServerEnvImplementation } from '@vorn/plugin-core/contracts';
import type { LocalModel } from '../../contracts';

const KEY_VARIABLE = 'FERNHOLD_LOCAL_LLAMA_API_KEY';

/** Tells the agent of the local models: where they answer, and the key for them. */
export function createProviderBridge(apiKey: string) {
  const entry = createValue<object | undefined>(undefined);
  const show = (next: object | undefined) =>
    entry.set((before) => (JSON.stringify(next) === JSON.stringify(before) ? before : next));

  const provider: AiProviderImplementation = {
    read() {
      const shown = entry.get();
      return shown && { entry: shown };
    },
    subscribe: entry.subscribe,
  };
  /** The agent has it from its start: with the first model it would have to start anew. */
  const environment: ServerEnvImplementation = { read: () => ({ [KEY_VARIABLE]: apiKey }) };

  return {
    provider,
    environment,
    publish(models: readonly LocalModel[], baseUrl: string): void {
      show({
        npm: '@ai-sdk/openai-compatible',
        name: 'Local',
        options: { baseURL: `${baseUrl}/v1`, headers: { Authorization: `Bearer {env:${KEY_VARIABLE}}` } },
        models: Object.fromEntries(
          models.map(({ id, name }) => [id, { name, modalities: { input: ['text'], output: ['text'] } }]),
        ),
      });
    },
    withdraw: () => show(undefined),
  };
}

export type ProviderBridge = ReturnType<typeof createProviderBridge>;
