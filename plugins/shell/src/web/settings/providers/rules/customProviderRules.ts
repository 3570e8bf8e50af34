import { VORN_GATEWAY_PROVIDER_ID } from '@vorn/plugin-core/contracts';

export interface HeaderEntry {
  key: string;
  value: string;
}

/** The first value that occurs twice, without the blanks around it. */
export function firstDuplicate(
  values: readonly string[],
  { ignoreCase = false }: { ignoreCase?: boolean } = {},
): string | undefined {
  const seen = new Set<string>();
  for (const value of values) {
    const text = ignoreCase ? value.trim().toLowerCase() : value.trim();
    if (text !== '' && seen.has(text)) return text;
    seen.add(text);
  }
  return undefined;
}

export function isHttpUrl(text: string): boolean {
  return URL.canParse(text) && ['http:', 'https:'].includes(new URL(text).protocol);
}

/** An id that is not taken yet, made from the name that the person gave. */
export function customProviderId(name: string, takenIds: Iterable<string>): string {
  const words = name
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .match(/[a-z0-9]+/g);
  const base = words?.join('-') ?? 'custom-provider';
  const taken = new Set([VORN_GATEWAY_PROVIDER_ID, ...takenIds]);
  let id = base;
  for (let number = 2; taken.has(id); number += 1) id = `${base}-${number}`;
  return id;
}

/** What is wrong with the headers, or nothing. */
export function validateProviderHeaders(headers: readonly HeaderEntry[]): string | undefined {
  if (headers.some(({ key, value }) => !key.trim() || !value.trim())) {
    return 'Header name and value are both required';
  }
  const duplicate = firstDuplicate(
    headers.map(({ key }) => key),
    { ignoreCase: true },
  );
  return duplicate === undefined ? undefined : `Header "${duplicate}" is duplicated`;
}
