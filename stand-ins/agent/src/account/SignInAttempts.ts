import { randomBytes } from 'node:crypto';
import { HttpError, notFound } from '../http/errors';

const MINUTE = 60_000;

type Attempt = { token: string; isOpen: boolean; approve: () => void; cancel: () => void; done: Promise<void> };

/** Sign-ins that end when somebody approves them on their page. */
export class SignInAttempts {
  readonly #attempts = new Map<string, Attempt>();

  get isAnyOpen(): boolean {
    return [...this.#attempts.values()].some(({ isOpen }) => isOpen);
  }

  /** The token is the secret in the page's address. */
  begin(onApprove: () => void = () => {}): { attemptID: string; token: string } {
    const attemptID = randomBytes(12).toString('hex');
    const token = randomBytes(24).toString('hex');
    let approve = () => {};
    let cancel = () => {};
    const done = new Promise<void>((approved, cancelled) => {
      approve = () => {
        onApprove();
        approved();
      };
      cancel = () => cancelled(new HttpError(409, 'SignInCancelledError', 'The sign-in was cancelled.'));
    });
    // Nobody may be waiting yet when it is cancelled.
    done.catch(() => {});
    this.#attempts.set(attemptID, { token, isOpen: true, approve, cancel, done });
    return { attemptID, token };
  }

  /** Whether the page with this token belongs to a sign-in that waits. */
  isWaiting(token: string): boolean {
    return this.#waiting(token) !== undefined;
  }

  /** Answers whether there was a sign-in to approve. */
  approve(token: string): boolean {
    const found = this.#waiting(token);
    if (!found) return false;
    const [attemptID, { approve }] = found;
    approve();
    this.#close(attemptID);
    return true;
  }

  #waiting(token: string) {
    return [...this.#attempts].find(([, attempt]) => attempt.isOpen && attempt.token === token);
  }

  /** Waits until the attempt, or else the newest one, is approved. */
  async waitForApproval(attemptID: string | undefined, signal: AbortSignal): Promise<void> {
    const attempt = this.#attempts.get(attemptID ?? [...this.#attempts.keys()].at(-1) ?? '');
    if (!attempt) throw notFound('Sign-in', attemptID ?? 'none');
    const gone = new Promise<never>((_, left) => signal.addEventListener('abort', () => left(signal.reason)));
    await Promise.race([attempt.done, gone]);
  }

  cancel(attemptID: string): void {
    const attempt = this.#attempts.get(attemptID);
    if (!attempt) throw notFound('Sign-in', attemptID);
    attempt.cancel();
    this.#close(attemptID);
  }

  /** Whoever asks a moment later still learns how it went. */
  #close(attemptID: string): void {
    this.#attempts.get(attemptID)!.isOpen = false;
    setTimeout(() => this.#attempts.delete(attemptID), MINUTE).unref();
  }
}
