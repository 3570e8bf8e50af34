import type { FailedTransaction, FailureDetails } from '@vorn/plugin-environments/bridge';

type Reason =
  | 'blocked_by_policy'
  | 'not_signed_in'
  | 'access_denied'
  | 'no_channels_configured'
  | 'package_not_found'
  | 'channel_not_found'
  | 'unsatisfiable'
  | 'protected';

/** Why a change cannot be made. */
export class Refusal extends Error {
  constructor(
    readonly reason: Reason,
    message: string,
    readonly details: FailureDetails = {},
  ) {
    super(message);
  }

  toTransaction(): FailedTransaction {
    return { success: false, reason: this.reason, message: this.message, details: this.details };
  }
}

/** A request that makes no sense, with the code under which its sender knows it. */
export class RequestFailure extends Error {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}
