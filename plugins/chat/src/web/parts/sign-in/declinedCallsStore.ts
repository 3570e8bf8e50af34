const KEY = 'vorn.chat.tool-sign-in.declined-calls';
const LEGACY_KEY = 'vorn-ui.agent-tool-sign-in.declined-calls';
const MAX_CALLS = 200;

function readList(key: string): string[] {
  try {
    const value: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    return Array.isArray(value) ? value.filter((item) => typeof item === 'string') : [];
  } catch {
    return [];
  }
}

/** The calls for which the person chose not to sign in, so that they are not asked again. */
export const declinedCallsStore = {
  has: (callId: string): boolean => [...readList(KEY), ...readList(LEGACY_KEY)].includes(callId),
  add(callId: string): void {
    const calls = readList(KEY);
    if (calls.includes(callId)) return;
    try {
      localStorage.setItem(KEY, JSON.stringify([...calls, callId].slice(-MAX_CALLS)));
    } catch {
      // A full store forgets this one: the person may be asked again.
    }
  },
};
