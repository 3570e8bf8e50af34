import type { KernelErrorCode } from '@vorn/kernel';
import { z } from 'zod';

/** Every way in which conda can fail, and the kernel's code under which each travels. */
export const CONDA_BRIDGE_ERROR_CODES = {
  PREFIX_NOT_STAGED: 'BUSINESS',
  STAGING_FAILED: 'BUSINESS',
  INSTALLER_DOWNLOAD_FAILED: 'BUSINESS',
  INSTALLER_SHA_MISMATCH: 'BUSINESS',
  ENV_NOT_FOUND: 'NOT_FOUND',
  ENV_EXISTS: 'VALIDATION',
  PACKAGE_NOT_FOUND: 'NOT_FOUND',
  CHANNEL_NOT_FOUND: 'NOT_FOUND',
  NO_CHANNELS_CONFIGURED: 'BUSINESS',
  SOLVE_FAILED: 'BUSINESS',
  JOB_NOT_FOUND: 'NOT_FOUND',
  JOB_CANCELLED: 'BUSINESS',
  INVALID_MATCHSPEC: 'VALIDATION',
  INVALID_CHANNEL: 'VALIDATION',
  PROVIDER_NOT_READY: 'BUSINESS',
  /** The organisation's policy forbids a package. */
  POLICY_BLOCKED: 'BUSINESS',
  /** A channel wants a signed-in Fernhold account, or one that may use it. */
  NOT_SIGNED_IN: 'BUSINESS',
  CHANNEL_ACCESS_DENIED: 'BUSINESS',
} as const satisfies Record<string, KernelErrorCode>;

type Code = keyof typeof CONDA_BRIDGE_ERROR_CODES;

export const CondaErrorCode = z.enum(Object.keys(CONDA_BRIDGE_ERROR_CODES) as [Code, ...Code[]]);
export type CondaErrorCode = z.infer<typeof CondaErrorCode>;

export function condaErrorKind(code: CondaErrorCode): KernelErrorCode {
  return CONDA_BRIDGE_ERROR_CODES[code];
}

const TextOrNone = z.string().nullable();

export const BlockedPackage = z.object({
  package: z.string().min(1),
  version: TextOrNone,
  channel: TextOrNone,
  org: TextOrNone,
  policy: TextOrNone,
  policyId: TextOrNone,
  reason: TextOrNone,
});
export type BlockedPackage = z.infer<typeof BlockedPackage>;

/** What an organisation's policy had to do with a failure. */
export const CondaPolicy = z.object({
  blocked: z.array(BlockedPackage).optional(),
  /** A policy may have taken away something that the packages need. */
  policyNote: z.boolean().optional(),
  /** Who refused access. */
  refused: z.object({ org: TextOrNone, channel: TextOrNone }).optional(),
});
export type CondaPolicy = z.infer<typeof CondaPolicy>;

// Only the message of an error reaches another process, so everything travels in it: `<code>: <detail>`, and on a last
// line of its own the policy as JSON.

export const POLICY_LINE_PREFIX = '[policy] ';

const ESCAPE = '\u001B';
const TERMINAL_SEQUENCES = new RegExp(`${ESCAPE}\\[[\\d;?]*[ -/]*[@-~]`, 'g');

const plainText = (detail: string) =>
  detail
    .replace(TERMINAL_SEQUENCES, '')
    .replace(/\r\n?/g, '\n')
    .replace(/[^\S\n]+$/gm, '')
    .trim();

export function formatEnvironmentError(code: CondaErrorCode, detail = '', policy: CondaPolicy = {}): string {
  const text = plainText(detail);
  const head = text === '' ? code : `${code}: ${text}`;
  return Object.keys(policy).length > 0 ? `${head}\n${POLICY_LINE_PREFIX}${JSON.stringify(policy)}` : head;
}

/** Takes the policy off a message; one that cannot be read stays part of it. */
export function splitPolicySuffix(message: string): { body: string; policy?: CondaPolicy } {
  const lineEnd = message.lastIndexOf('\n');
  const lastLine = message.slice(lineEnd + 1);
  if (lineEnd < 0 || !lastLine.startsWith(POLICY_LINE_PREFIX)) return { body: message };
  const policy = parsePolicy(lastLine.slice(POLICY_LINE_PREFIX.length));
  return policy ? { body: message.slice(0, lineEnd), policy } : { body: message };
}

function parsePolicy(json: string): CondaPolicy | undefined {
  try {
    return CondaPolicy.safeParse(JSON.parse(json)).data;
  } catch {
    return undefined;
  }
}

export interface EnvironmentError {
  code: CondaErrorCode;
  detail?: string;
  policy?: CondaPolicy;
}

/** Reads what `formatEnvironmentError` wrote; null for the message of any other failure. */
export function parseEnvironmentError(message: string): EnvironmentError | null {
  const { body, policy } = splitPolicySuffix(message);
  const [, name, detail] = /^([A-Z][A-Z\d_]*)(?::\s+([\s\S]+))?$/.exec(body) ?? [];
  const code = CondaErrorCode.safeParse(name).data;
  return code ? { code, ...(detail && { detail }), ...(policy && { policy }) } : null;
}
