/*
 * Turns whatever was thrown into words for a person. The thrown text is parsed into a code, a
 * detail and a policy; readCondaError then picks a message from conda's own summary, from the
 * table of texts or from the caller's fallback. The remaining helpers work from that result or
 * from the same parsing, to give a headline, to spot a backend that is still starting, and to tell
 * whether policy details belong beside the message.
 */
import { type CondaErrorCode, type CondaPolicy, type EnvironmentError, parseEnvironmentError } from '../../contracts';

export interface CondaFailure {
  /** Absent when it is no failure of conda. */
  code?: CondaErrorCode;
  /**
   * Ready to be shown as it is, whichever source it came from.
   */
  message: string;
  /** What conda itself says. */
  detail?: string;
  policy?: CondaPolicy;
}

/**
 * The Record type demands a text for each code, so a new code does not compile until it has one.
 * The text for CHANNEL_ACCESS_DENIED has to keep the words “this channel”, since condaErrorText
 * swaps them for the channel's name.
 */
export const CONDA_ERROR_TEXTS: Readonly<Record<CondaErrorCode, string>> = {
  PREFIX_NOT_STAGED: 'The environment could not be prepared. Please try again.',
  STAGING_FAILED: 'Preparing the environment failed. Please try again.',
  INSTALLER_DOWNLOAD_FAILED: 'Downloading the installer failed. Check your connection and try again.',
  INSTALLER_SHA_MISMATCH: 'The downloaded installer failed verification. Please try again.',
  ENV_NOT_FOUND: 'That environment could not be found. It may have been moved or removed.',
  ENV_EXISTS: 'An environment already exists at that location. Choose a different name or location.',
  PACKAGE_NOT_FOUND:
    'One or more selected packages could not be found in the chosen channels. Check the names or add a channel that provides them.',
  CHANNEL_NOT_FOUND: 'A selected channel could not be reached. Check the channel name and your connection.',
  NO_CHANNELS_CONFIGURED:
    "No conda channels are configured, so there is nothing to install from. Add a channel, or install from Fernhold's `defaults` channel.",
  SOLVE_FAILED: 'Could not resolve a compatible set of packages. Try removing a package or relaxing a version.',
  JOB_NOT_FOUND: 'That operation is no longer running.',
  JOB_CANCELLED: 'The operation was cancelled.',
  INVALID_MATCHSPEC: 'One of the package specifications is not valid. Check the package names and versions.',
  INVALID_CHANNEL: 'One of the channels is not valid. Check the channel name.',
  PROVIDER_NOT_READY: 'The conda backend is not ready. Please try again in a moment.',
  POLICY_BLOCKED:
    "One or more selected packages are blocked by your organization's package policy. Choose a different version or package, or ask your organization's administrator.",
  NOT_SIGNED_IN: 'This channel needs a Fernhold account. Sign in to Fernhold, then try again.',
  CHANNEL_ACCESS_DENIED:
    "Fernhold refused access to this channel. Your sign-in may have expired, or your account may not have access to it. Sign in to Fernhold again, or ask your organization's administrator.",
};

const textOf = (thrown: unknown) =>
  thrown instanceof Error ? thrown.message : typeof thrown === 'string' ? thrown : '';

/** Conda has solved its part by then, and has no code for what comes after. */
const PIP_FAILURE = /^Pip failed:\s*([^]+)/;

/** Conda has the code of a wrong package for it, although the file as a whole is meant. */
const FILE_FAILURE = /^The environment file /;

/** What a person is told of a failure. The words of any other than conda's stay out of sight. */
export function readCondaError(thrown: unknown, fallback: string): CondaFailure {
  const error = parseEnvironmentError(textOf(thrown));
  // Without a code nothing of the thrown text is passed on, and the caller's fallback is the whole
  // answer.
  if (!error) return { message: fallback };
  const { code, detail, policy } = error;
  // The pattern's last group also takes line breaks, so pip's output is kept over all its lines.
  // “Pip failed:” with nothing behind it does not match and is handled like other failures.
  const [, pipReason] = PIP_FAILURE.exec(detail ?? '') ?? [];
  // The code is left out on purpose of the result: condaErrorHeadline then gives its general title
  // and hasPolicyContent is false.
  if (pipReason) return { message: 'The packages for pip could not be installed.', detail: pipReason };
  // In these two cases the detail opens with a sentence fit for a person, which is better than the
  // general text for the code. INVALID_MATCHSPEC, for one, would otherwise speak of package names
  // when the file is meant.
  const saysItself = code === 'POLICY_BLOCKED' || FILE_FAILURE.test(detail ?? '');
  const { message, rest } = saysItself ? splitSummary(detail) : { message: undefined, rest: detail };
  return {
    code,
    message: message ?? condaErrorText(error),
    ...(rest && { detail: rest }),
    ...(policy && { policy }),
  };
}

/** The first paragraph says it, the others explain. */
function splitSummary(detail = '') {
  // A blank line ends a paragraph, even if it holds spaces. “Blocked: numpy.\n\nNot reviewed.”
  // gives the summary “Blocked: numpy.” and the rest “Not reviewed.”
  const [summary = '', ...others] = detail.split(/\n\s*\n/);
  // An empty summary becomes undefined, not '', because the caller's ?? would keep an empty string
  // and show no message.
  return { message: summary.trim() || undefined, rest: others.join('\n\n').trim() };
}

/**
 * Takes a leading slash, a drive letter with either slash, or the two backslashes of a network
 * path. “ml” and “envs/ml” are not absolute.
 */
const isAbsolutePath = (text: string) => /^(?:\/|[a-z]:[\\/]|\\\\)/i.test(text);

/**
 * Starts from the table and returns something more precise when the detail or the policy allows
 * it; each special case falls back to the plain text if its extra piece is absent.
 */
export function condaErrorText({ code, detail, policy }: EnvironmentError): string {
  const text = CONDA_ERROR_TEXTS[code];
  const channel = policy?.refused?.channel;
  if (code === 'ENV_EXISTS' && detail && isAbsolutePath(detail)) {
    return `An environment already exists at ${detail}. It may have been created by an earlier or concurrent request — check the environments list, or choose a different name or location.`;
  }
  if (code === 'NOT_SIGNED_IN' && channel) {
    return `${channel} needs a Fernhold account. Sign in to Fernhold, then try again.`;
  }
  // The replacement is a function so that a $ in the channel's name is inserted as it is and not
  // read as a replacement pattern.
  if (code === 'CHANNEL_ACCESS_DENIED' && channel) return text.replace('this channel', () => channel);
  if (code === 'PROVIDER_NOT_READY' && detail) {
    // The prefix is for logs, not for people: what remains is “No space left.”, which ends up in
    // brackets after the general text.
    const reason = detail.replace(/^fernhold-bridge-sidecar error:\s*/i, '').trim();
    // The first alternatives must open the reason, while “connection got disposed” may stand
    // anywhere in it. Such reasons only say that the bridge starts or stops, which the general
    // text covers.
    const isComingOrGoing = /^(?:the )?bridge (?:failed to start|exited|ended)|connection got disposed/i.test(reason);
    if (reason !== '' && !isComingOrGoing) return `${text} (${reason})`;
  }
  return text;
}

/** The title of a failure where it stands inside a page. */
export function condaErrorHeadline({ code, policy }: CondaFailure): string {
  // A failure without a code, from pip or from outside conda, lands in the default.
  switch (code) {
    case 'POLICY_BLOCKED':
      return "Blocked by your organization's policy";
    case 'NOT_SIGNED_IN':
    case 'CHANNEL_ACCESS_DENIED':
      return 'Sign in to Fernhold';
    case 'SOLVE_FAILED':
      return policy?.policyNote ? "Dependency conflict under your organization's policy" : 'Dependency conflict';
    case 'PACKAGE_NOT_FOUND':
      return 'Package not found';
    case 'CHANNEL_NOT_FOUND':
      return 'Channel not found';
    case 'NO_CHANNELS_CONFIGURED':
      return 'No channels configured';
    default:
      return "Couldn't complete the change";
  }
}

/** Conda is only just starting: asking again later helps. */
export const isTransientCondaError = (thrown: unknown): boolean =>
  parseEnvironmentError(textOf(thrown))?.code === 'PROVIDER_NOT_READY';

/** Whether there is more to say than the message: packages, a policy or a sign-in. */
export const hasPolicyContent = ({ code, policy }: Pick<CondaFailure, 'code' | 'policy'>): boolean =>
  code === 'NOT_SIGNED_IN' ||
  code === 'CHANNEL_ACCESS_DENIED' ||
  (policy?.blocked?.length ?? 0) > 0 ||
  policy?.policyNote === true;
