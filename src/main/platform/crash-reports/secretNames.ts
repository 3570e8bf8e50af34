const SECRET_WORDS = /auth|bearer|cookie|credential|jwt|key|pass|pwd|secret|sess|token/i;
const ALWAYS_SECRET = new Set('auth authorization bearer cookie credential jwt pass passphrase session'.split(' '));
const SECRET_ENDINGS = /(?:apikey|authtoken|passwd|password|privatekey|pwd|secret|sessid|sessionid|token)$/;
const SECRET_PAIRS = new Set(['auth header', 'authorization header', 'cookie header']);
const HARMLESS_KEYS = new Set(['cache', 'foreign', 'idempotency', 'primary', 'public', 'sort']);
const NUMBER = /^\s*\d{1,32}(?:\.\d{1,32})?\s*$/;

const isNumeric = (value: unknown) => typeof value === 'number' || (typeof value === 'string' && NUMBER.test(value));

/** Whether what stands under this name is a secret. Names of all spellings are read as words: `X-Api-Key`, `apiKey`. */
export function isSecretKeyName(name: string, value?: unknown): boolean {
  if (!SECRET_WORDS.test(name)) return false;
  const words = name
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word !== '');
  if (words.length > 1 && /^values?$/.test(words.at(-1)!)) words.pop();
  const last = words.at(-1);
  if (last === undefined) return false;
  // A count of tokens is none.
  if (last.endsWith('tokens') && isNumeric(value)) return false;
  const before = words.at(-2);
  return isSecretWord(last, before) || (last.endsWith('s') && isSecretWord(last.slice(0, -1), before));
}

const isSecretWord = (word: string, before: string | undefined): boolean =>
  ALWAYS_SECRET.has(word) ||
  SECRET_ENDINGS.test(word) ||
  SECRET_PAIRS.has(`${before} ${word}`) ||
  (word === 'key' && before !== undefined && !HARMLESS_KEYS.has(before));
