import { createHash } from 'node:crypto';

/** Providers sign what their models thought, and refuse it when somebody else wrote it. */
export const sign = (provider: string, text: string): string =>
  createHash('sha256').update(`${provider}\n${text}`).digest('base64');

export const isSigned = (provider: string, text: string, signature: string | undefined): boolean =>
  signature === sign(provider, text);
