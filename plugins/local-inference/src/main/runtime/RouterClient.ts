export interface RouterEndpoint {
  baseUrl: string;
  port: number;
}

/** What the server says of a model. `failed`: it has gone, and not by itself. */
export type ModelState = 'loading' | 'loaded' | 'unloaded';

const LOADED = ['loaded', 'sleeping'];

function entriesOf(body: unknown): { id: string; status: string }[] {
  const data = (body as { data?: unknown } | null)?.data;
  if (!Array.isArray(data)) return [];
  return data.flatMap((entry: { id?: unknown; status?: unknown } | null) => {
    const { id, status } = entry ?? {};
    const value = typeof status === 'string' ? status : (status as { value?: unknown } | null)?.value;
    return typeof id === 'string' && typeof value === 'string' ? [{ id, status: value }] : [];
  });
}

/** The models that are loaded, in the server's answer to `/models`. */
export const parseLoadedModelIds = (body: unknown): string[] =>
  entriesOf(body).flatMap(({ id, status }) => (LOADED.includes(status) ? id : []));

/** What is asked of a running llama.cpp server. */
export class RouterClient {
  constructor(
    private readonly baseUrl: string,
    private readonly apiKey: string,
    private readonly fetch: typeof globalThis.fetch,
  ) {}

  async isHealthy(signal: AbortSignal): Promise<boolean> {
    return (await this.#request('/health', { signal })).ok;
  }

  /** Asks for a model. `busy`: the server may load no more until one of its models has answered. */
  async load(model: string, signal: AbortSignal): Promise<'accepted' | 'busy'> {
    const response = await this.#request('/models/load', {
      method: 'POST',
      body: JSON.stringify({ model }),
      signal,
    });
    if (response.ok) return 'accepted';
    const text = await response.text();
    if (/already running/.test(text)) return 'accepted';
    if (/limit reached/.test(text)) return 'busy';
    throw new Error(`llama-server rejected model load with HTTP ${response.status}.`);
  }

  async models(signal: AbortSignal): Promise<{ loaded: string[]; stateOf: (id: string) => ModelState }> {
    const response = await this.#request('/models', { signal });
    if (!response.ok) throw new Error(`llama-server answered HTTP ${response.status}.`);
    const body: unknown = await response.json();
    const loaded = parseLoadedModelIds(body);
    const loading = entriesOf(body).flatMap(({ id, status }) => (status === 'loading' ? id : []));
    return {
      loaded,
      stateOf: (id) => (loaded.includes(id) ? 'loaded' : loading.includes(id) ? 'loading' : 'unloaded'),
    };
  }

  #request(path: string, options: RequestInit): Promise<Response> {
    const headers = { Authorization: `Bearer ${this.apiKey}`, 'Content-Type': 'application/json' };
    return this.fetch(`${this.baseUrl}${path}`, { ...options, headers });
  }
}
