import type { WindowIdentity } from '@vorn/kernel';

/** Reads who a window is from the arguments that it was opened with. */
export function parseWindowArguments(windowArguments: readonly string[]): WindowIdentity {
  const valueOf = (name: string) => {
    const beginning = `--vorn-window-${name}=`;
    return windowArguments.find((argument) => argument.startsWith(beginning))?.slice(beginning.length);
  };
  const view = valueOf('view');
  return {
    id: valueOf('id') ?? 'main',
    role: valueOf('role') === 'secondary' ? 'secondary' : 'main',
    ...(view && { view }),
    params: parseWindowParams(valueOf('params')),
  };
}

/** A window opens with what can be read of its parameters, rather than not at all. */
export function parseWindowParams(text: string | undefined): Record<string, string> {
  if (!text) return {};
  try {
    const params: unknown = JSON.parse(decodeURIComponent(text));
    if (typeof params !== 'object' || params === null || Array.isArray(params)) return {};
    return Object.fromEntries(Object.entries(params).filter(([, value]) => typeof value === 'string'));
  } catch {
    return {};
  }
}
