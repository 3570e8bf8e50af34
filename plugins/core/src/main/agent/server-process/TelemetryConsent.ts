/*
 * Posts the telemetry choice to the server and keeps the wanted value apart from the one known to
 * be in force. The wanted value is read when a send's turn comes, not when it is queued, so a late
 * send carries the newest choice. An answer changes the known value only while the connection that
 * was asked is still current.
 */
import { createQueue } from '@vorn/kernel';
import type { ServerConnection } from '../../../contracts';

interface TelemetryConsentOptions {
  fetch: typeof fetch;
  timeoutMs: number;
  connection: () => ServerConnection | undefined;
  authorization: (connection: ServerConnection) => string;
  info: (sentence: string) => void;
}

export const onOff = (isEnabled: boolean) => (isEnabled ? 'on' : 'off');

/** Tells the running server whether the person lets data be collected. */
export class TelemetryConsent {
  readonly #options: TelemetryConsentOptions;
  readonly #inTurn = createQueue();
  isWanted = false;
  /** What the running server goes by; undefined when that is not known. */
  inForce?: boolean | undefined;

  constructor(options: TelemetryConsentOptions) {
    this.#options = options;
  }

  /** Sends what is wanted when its turn comes. */
  send(): Promise<void> {
    return this.#inTurn(() => this.#sendNow());
  }

  async #sendNow(): Promise<void> {
    const connection = this.#options.connection();
    if (!connection) return;
    const enabled = this.isWanted;
    try {
      await this.#post(connection, enabled);
    } catch (error) {
      // A failed request to switch on may have reached the server all the same, so the state
      // becomes unknown. After a failed switch-off the earlier value still holds.
      if (enabled && this.#options.connection() === connection) this.inForce = undefined;
      throw error;
    }
    if (this.#options.connection() === connection) this.inForce = enabled;
    this.#options.info(`Vorn CLI telemetry set to ${onOff(enabled)}`);
  }

  async #post(connection: ServerConnection, enabled: boolean): Promise<void> {
    const { fetch, timeoutMs, authorization } = this.#options;
    const signal = AbortSignal.timeout(timeoutMs);
    const response = await fetch(`${connection.baseUrl}/telemetry/setEnabled`, {
      method: 'POST',
      headers: { Authorization: authorization(connection), 'Content-Type': 'application/json' },
      body: JSON.stringify({ enabled }),
      signal,
    }).catch((error: unknown) => {
      throw signal.aborted ? new Error('Vorn telemetry consent request timed out.') : error;
    });
    // Only a success status with the JSON body true counts; a body that cannot be parsed becomes
    // undefined and fails too.
    const isAcknowledged = response.ok && (await response.json().catch(() => undefined)) === true;
    if (!isAcknowledged) throw new Error('Vorn did not acknowledge telemetry consent.');
  }
}
