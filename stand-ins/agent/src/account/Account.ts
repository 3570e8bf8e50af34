/*
 * Answers who is signed in from a small JSON file that is read anew for each question. Signing in
 * takes two steps: `authorize` opens an attempt and hands out its address, and only the approval
 * of that attempt writes the signed-in state, through the callback given to `begin`. The attempts
 * and their times live in memory alone, so a restart forgets them but not who is signed in.
 */
import type { AccountProfile, AuthStatus, ManagedSignInState, OAuthAuthorization } from '@vorn/agent-client';
import { HttpError, notFound } from '../http/errors';
import { readJsonIfThere, replaceFile } from '../sessions/files';
import { SignInAttempts } from './SignInAttempts';

const ATTEMPTS_PER_MINUTE = 20;
const MINUTE = 60_000;
/** The program and the sign-in page show the same code. */
export const SIGN_IN_CODE = 'ABCD-1234';

type Stored = { signedIn: boolean; organizationID: string | null };

const SAMPLE_PERSON = { email: 'sam@example.com', name: 'Sam Sample' };
const SAMPLE_ORGANIZATIONS = [
  { id: 'org_sample', name: 'Sample Organization', role: 'member' },
  { id: 'org_billing', name: 'Sample Billing', role: 'billing_admin' },
];
const samplePass = () => ({
  currentPeriodBaseCreditsUsd: 40,
  currentPeriodUsageUsd: 12,
  currentPeriodBonusCreditsUsd: 5,
  nextBillingAt: firstOfNextMonth().toISOString(),
});

function firstOfNextMonth(): Date {
  const now = new Date();
  // In December the month is 12, which `Date.UTC` carries over into January of the next year.
  return new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + 1, 1));
}

/** The account of the product. There is no service behind it: whoever approves on the sign-in page is Sam Sample. */
export class Account {
  readonly signIns = new SignInAttempts();
  readonly #path: string;
  #attemptTimes: number[] = [];

  constructor(path: string) {
    this.#path = path;
  }

  status(): AuthStatus {
    const authenticated = this.#read().signedIn;
    // The stored sign-in outranks open attempts: whoever is signed in and begins another stays
    // `signed_in`.
    const uts: ManagedSignInState = authenticated
      ? { state: 'signed_in', displayName: SAMPLE_PERSON.name }
      : { state: this.signIns.isAnyOpen ? 'pending' : 'signed_out' };
    return { authenticated, ...(authenticated && { type: 'oauth' }), uts };
  }

  profile(): AccountProfile {
    const { organizationID } = this.#signedIn();
    return {
      profile: {
        ...SAMPLE_PERSON,
        organizations: SAMPLE_ORGANIZATIONS,
        hasPersonalAccount: true,
        ...(organizationID && { selectedOrganizationId: organizationID }),
      },
      balance: { balance: 12.5 },
      vornPass: samplePass(),
      currentOrgId: organizationID,
    };
  }

  selectOrganization(organizationID: string | null): void {
    const stored = this.#signedIn();
    // `null` needs no look-up: it chooses no organization, and `profile` then leaves out
    // `selectedOrganizationId`.
    if (organizationID !== null && !SAMPLE_ORGANIZATIONS.some(({ id }) => id === organizationID)) {
      throw notFound('Organization', organizationID);
    }
    this.#write({ ...stored, organizationID });
  }

  /** Begins a sign-in, which ends when somebody approves it on its page. */
  authorize(serverUrl: string): OAuthAuthorization {
    // Comes first, so that a refused call leaves no open attempt behind.
    this.#limitAttempts();
    const { attemptID, token } = this.signIns.begin(() => this.#write({ signedIn: true, organizationID: null }));
    return {
      url: `${serverUrl}/sign-in/${token}?code=${SIGN_IN_CODE}`,
      method: 'auto',
      instructions: `Open the page and confirm the code: ${SIGN_IN_CODE}`,
      attemptID,
    };
  }

  signOut(): void {
    this.#write({ signedIn: false, organizationID: null });
  }

  #limitAttempts(): void {
    const now = Date.now();
    this.#attemptTimes = this.#attemptTimes.filter((time) => time > now - MINUTE);
    const [oldest] = this.#attemptTimes;
    if (oldest !== undefined && this.#attemptTimes.length >= ATTEMPTS_PER_MINUTE) {
      // Times are added in order, so the first one left is the oldest. If that was 45.5 seconds
      // ago, 14.5 remain and 15 are told: rounded down, the caller would come back too early.
      const retryAfterSeconds = Math.ceil((oldest + MINUTE - now) / 1000);
      throw new HttpError(429, 'RateLimitedError', 'Too many sign-in attempts.', {
        fields: { error: 'rate_limited', retryAfterSeconds },
        headers: { 'retry-after': String(retryAfterSeconds) },
      });
    }
    // Refused calls are not counted, so asking again does not lengthen the wait.
    this.#attemptTimes.push(now);
  }

  #signedIn(): Stored {
    const stored = this.#read();
    if (!stored.signedIn) throw new HttpError(401, 'UnauthorizedError', 'Nobody is signed in.');
    return stored;
  }

  #read(): Stored {
    return readJsonIfThere<Stored>(this.#path) ?? { signedIn: false, organizationID: null };
  }

  #write(stored: Stored): void {
    replaceFile(this.#path, JSON.stringify(stored), 0o600);
  }
}
