import { z } from 'zod';

/** The credential of one site, as other programs of the platform read it too. What they keep in it stays. */
export const KeyringToken = z.looseObject({
  domain: z.string(),
  version: z.int(),
  api_key: z.string().nullable(),
  repo_tokens: z.array(z.unknown()),
  username: z.string().optional(),
  user_id: z.string().optional(),
});
export type KeyringToken = z.infer<typeof KeyringToken>;

/** The name under which keychains and the keyring file hold the tokens. */
export const KEYRING_SERVICE = 'Fernhold Cloud';

export class TokenPayloadParseError extends Error {
  override readonly name = 'TokenPayloadParseError';

  constructor(options: ErrorOptions) {
    super('Failed to parse token payload from base64', options);
  }
}

export class TokenPayloadValidationError extends Error {
  override readonly name = 'TokenPayloadValidationError';

  constructor(readonly issues: readonly z.core.$ZodIssue[]) {
    super('Token payload validation failed');
  }
}

export const encodeTokenPayload = (token: KeyringToken): string =>
  Buffer.from(JSON.stringify(token)).toString('base64');

export function decodeTokenPayload(payload: string): KeyringToken {
  let value: unknown;
  try {
    value = JSON.parse(Buffer.from(payload, 'base64').toString('utf8'));
  } catch (cause) {
    throw new TokenPayloadParseError({ cause });
  }
  const token = KeyringToken.safeParse(value);
  if (!token.success) throw new TokenPayloadValidationError(token.error.issues);
  return token.data;
}
