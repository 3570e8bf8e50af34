import { isSecretKeyName } from './secretNames';

export const FILTERED = '[Filtered]';
const TRUNCATED = '[Truncated]';

/** The longest text that is looked through whole. */
export const REDACT_MAX_LENGTH = 32_768;

type Rule = readonly [pattern: RegExp, replace: string | ((...match: string[]) => string)];

/** Tokens that can be told by their first letters. Each begins where a word does. */
const TOKENS = [
  // JSON Web Tokens begin with `{"`.
  String.raw`eyJ(?:\w|-(?!eyJ))*(?:\.[\w-]*){2,4}`,
  String.raw`sk-[\w-]{20,}`,
  String.raw`[rs]k_(?:live|test)_[A-Za-z\d]{10,}`,
  String.raw`AIza[\w-]{35}`,
  String.raw`(?:gsk_|xai-|hf_|pplx-|csk-|npm_|gh[oprsu]_)[A-Za-z\d]{20,}`,
  String.raw`A[KS]IA[A-Z\d]{16}\b`,
  String.raw`github_pat_\w{20,}`,
  String.raw`glpat-[\w-]{20,}`,
  String.raw`xox[a-z]-[A-Za-z\d-]{10,}`,
].join('|');

/** Before any other rule: their secrets have a form of their own, whatever stands around them. */
const FORMS: readonly Rule[] = [
  [
    /-----BEGIN [A-Z\d ]{0,40}PRIVATE KEY(?: BLOCK)?-----[A-Za-z\d+/=\s\\]*(?:-----END [A-Z\d ]{0,40}PRIVATE KEY(?: BLOCK)?-----)?/g,
    FILTERED,
  ],
  [/(https?:\/\/hooks\.slack\.com\/)[\w/-]+/gi, `$1${FILTERED}`],
  [/(https?:\/\/(?:[a-z\d-]{1,63}\.)?discord(?:app)?\.com\/api\/(?:v\d{1,4}\/)?webhooks\/)[\w/-]+/gi, `$1${FILTERED}`],
  [/\b([a-z][a-z\d+.-]{1,20}:\/\/)([^\s"'`<>]+)/gi, (_url, scheme, rest) => scheme + withoutUser(rest)],
  [/((?:^|[\s"'`=(,;])[^\s"'`@:/()=,;]{1,64}:)[^\s"'`@=(,;]{1,512}(@(?:tcp|udp|unix)\()/g, `$1${FILTERED}$2`],
  [/(\/t\/)[\w.-]{8,}/g, `$1${FILTERED}`],
  [/\b(bearer)\s+[\w.~+/=-]{16,}/gi, `$1 ${FILTERED}`],
  [/\b(basic)\s+[A-Za-z\d+/]{16,}={0,2}/gi, `$1 ${FILTERED}`],
  [new RegExp(String.raw`\b(?:${TOKENS})`, 'g'), FILTERED],
  [
    /((?:^|[\s"'`{,;([])(?:(?:proxy-)?authorization|(?:set-)?cookie):[ \t]{0,8}(?:(?:bearer|basic|token|digest|negotiate)[ \t]+)?)[^\r\n]+/gi,
    `$1${FILTERED}`,
  ],
];

const keep = (whole: string, name: string, value: string, redacted: string) =>
  isSecretKeyName(name, value) ? redacted : whole;

/** A name with a value after it. Whether that is a secret is for the name to say. */
const PAIRS: readonly Rule[] = [
  [
    /(?:(?<![\w.-])|(?=["']))((["']?)([A-Za-z_][\w.-]{0,63})\2\s{0,8}[:=]\s{0,8}b?)(?:"((?:[^"\\\r\n]|\\.){1,8192})"|'((?:[^'\\\r\n]|\\.){1,8192})')/g,
    (whole, start, _quote, name, double, single) =>
      keep(whole, name, double ?? single, double === undefined ? `${start}'${FILTERED}'` : `${start}"${FILTERED}"`),
  ],
  [
    /(\\"([A-Za-z_][\w.-]{0,63})\\"\s{0,8}:\s{0,8}\\")((?:[^"\\\r\n]|\\(?!")){1,8192})(?=\\")/g,
    (whole, start, name, value) => keep(whole, name, value, start + FILTERED),
  ],
  [
    /((?:^|\s)--?([A-Za-z][\w-]{0,63})(?:[ \t]+|=)["']?)([^\s"']+)/g,
    (whole, start, name, value) => keep(whole, name, value, start + FILTERED),
  ],
  [
    /((?:^|[?&;,\s"'`([{#/:]|%3f|%26)([\w.[\]-]{1,64})(?:=|%3d))((?:(?!%26|%3f)[^&#\s"'`<>?;,()[\]{}])+)/gi,
    (whole, start, name, value) =>
      SECRET_PARAMETERS.has(name.toLowerCase()) ? start + FILTERED : keep(whole, name, value, start + FILTERED),
  ],
];

const SECRET_PARAMETERS = new Set('code hmac key otp sig signature ticket x-amz-signature'.split(' '));

/** Takes user name and password out of what follows `://`. An `@` behind a path's beginning is none of theirs. */
function withoutUser(rest: string): string {
  const end = rest.lastIndexOf('@');
  if (rest.startsWith('/') || end === -1) return rest;
  const user = rest.slice(0, end);
  const [slash, colon] = [user.indexOf('/'), user.indexOf(':')];
  return slash !== -1 && (colon === -1 || slash < colon) ? rest : FILTERED + rest.slice(end);
}

const KEY_OF_LINE = /(?:^|[\s"'`{,;([])([A-Za-z][\w-]{0,63}):(?=([ \t]{0,8})[^\s"'`<>{}()[\],;])/g;
const HEADER = /^(?:(?:proxy-)?authorization|(?:set-)?cookie)$/i;

/** `password: all that follows on the line`. */
function redactLines(text: string): string {
  const pattern = new RegExp(KEY_OF_LINE);
  let result = '';
  let done = 0;
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    const [, name = '', blanks = ''] = match;
    if (HEADER.test(name) || !isSecretKeyName(name)) continue;
    const start = pattern.lastIndex + blanks.length;
    const found = text.slice(start).search(/\r?(?:\n|$)/);
    const end = found === -1 ? text.length : start + found;
    if (isSecretKeyName(name, text.slice(start, end))) {
      result += text.slice(done, start) + FILTERED;
      done = end;
    }
    pattern.lastIndex = end;
  }
  return result + text.slice(done);
}

/** A value whose end was cut off. */
const OPEN_PAIR = /((["']?)([A-Za-z_][\w.-]{0,63})\2\s{0,8}[:=]\s{0,8}b?["'])([^"'\r\n]*)$/;

const apply = (text: string, rules: readonly Rule[]) =>
  rules.reduce((current, [pattern, replace]) => current.replace(pattern, replace as string), text);

/** The text without what could let somebody in: passwords, keys and tokens in all the places where they usually stand. */
export function redactSecrets(text: string, limit = REDACT_MAX_LENGTH): string {
  const isCut = text.length > limit;
  // Half a token would not be known as one. The pattern looks at no word twice.
  const whole = isCut ? text.slice(0, limit).replace(/(?<![\w.~+/=%:@-])[\w.~+/=%:@-]+$/, '') : text;
  const redacted = apply(redactLines(apply(whole, FORMS)), PAIRS);
  if (!isCut) return redacted;
  const closed = redacted.replace(
    OPEN_PAIR,
    (all: string, start: string, _quote: string, name: string, value: string) =>
      keep(all, name, value, start + FILTERED),
  );
  return closed + TRUNCATED;
}

let homePattern: { home: string; pattern: RegExp } | undefined;

/** Paths say who somebody is. */
export function redactHomePaths(text: string, home: string): string {
  if (homePattern?.home !== home) {
    const escaped = home.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
    homePattern = { home, pattern: new RegExp(String.raw`${escaped}(?=[/\\]|$)`, 'g') };
  }
  const own = home.length > 1 ? text.replace(homePattern.pattern, '<home>') : text;
  return own
    .replace(/(\/(?:Users|home)\/)[^/\\]+/gi, '$1<redacted>')
    .replace(/((?:[a-z]:)?\\Users\\)[^/\\]+/gi, '$1<redacted>');
}
