import { isRecord } from '@vorn/kernel';

const SIGNED_OUT_TEXTS = ['Your authentication token is invalid', 'Failed to load the Vorn model catalog (HTTP 401)'];

const NEEDS_ACCOUNT = 'You need to connect to Vorn to use this model';
const LIMIT_REACHED = 'You need to sign up for Vorn to keep going';

const ACCOUNT_ERRORS: readonly { message: string; code: string; texts: readonly string[] }[] = [
  {
    message: LIMIT_REACHED,
    code: 'PROMOTION_MODEL_LIMIT_REACHED',
    texts: ['You need to sign up to keep going', LIMIT_REACHED],
  },
  {
    message: NEEDS_ACCOUNT,
    code: 'PAID_MODEL_AUTH_REQUIRED',
    texts: ['You need to sign in to use this model', NEEDS_ACCOUNT],
  },
];

/** Providers put their answer, as JSON, somewhere into the text. */
function embeddedObject(text: string): Record<string, unknown> | undefined {
  const [start, end] = [text.indexOf('{'), text.lastIndexOf('}')];
  if (start < 0 || end < start) return undefined;
  try {
    const value: unknown = JSON.parse(text.slice(start, end + 1));
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

const isSignedOutError = (text: string) => SIGNED_OUT_TEXTS.some((mark) => text.includes(mark));

/** What an error of the account says to the person, or undefined for any other error. */
export function accountErrorText(text: string): string | undefined {
  const object = embeddedObject(text);
  const inner = isRecord(object?.error) ? object.error : {};
  const code = inner.code ?? object?.code ?? object?.error_type;
  const byCode = ACCOUNT_ERRORS.find((error) => code === error.code || code === error.code.toLowerCase());
  const byText = ACCOUNT_ERRORS.find((error) => [error.code, ...error.texts].some((mark) => text.includes(mark)));
  return (byCode ?? byText)?.message;
}

/** Whether the agent would go on once the person has signed in. */
export const isSignInError = (text: string): boolean => isSignedOutError(text) || accountErrorText(text) !== undefined;

export function errorMessageText(text: string): string {
  if (isSignedOutError(text)) return "You've been signed out of Vorn";
  const object = embeddedObject(text);
  const messages = [isRecord(object?.error) ? object.error.message : undefined, object?.message];
  const message = messages.find((value): value is string => typeof value === 'string' && value.trim() !== '');
  const withoutStack = () =>
    text
      .split(/\n\s*at /)[0]
      ?.replace(/^[A-Z]\w*Error: /, '')
      .trim() ?? '';
  return accountErrorText(text) ?? message ?? withoutStack();
}

export const errorHint = (text: string): string | undefined =>
  isSignedOutError(text) ? 'Sign in again, then resend your message.' : undefined;

/** The error of a reply that failed, or undefined for any other message. */
export function messageErrorText(
  status: { type: string; reason?: string; error?: unknown } | undefined,
): string | undefined {
  if (status?.type !== 'incomplete' || status.reason !== 'error' || status.error == null) return undefined;
  const { error } = status;
  if (typeof error === 'string') return error;
  return isRecord(error) && typeof error.message === 'string' ? error.message : JSON.stringify(error);
}

/** Whether the model's provider refused its key, or nothing answers at its address: the same prompt fails again then. */
export const isProviderError = (text: string, status: unknown): boolean =>
  status === 401 || status === 403 || text.startsWith('Could not reach ');

/** The HTTP status with which a reply's request was refused. */
export const messageErrorStatus = (status: { type: string; error?: unknown } | undefined): unknown =>
  isRecord(status?.error) ? status.error.status : undefined;
