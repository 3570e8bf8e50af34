/*
 * Turns telemetry records into batches of analytics events and posts them over HTTP. A delivered
 * record first becomes a batch, which may put identity events before the event itself, and is then
 * posted. The sink remembers the id it used last and compares the next record's id with it, so the
 * order of deliver calls decides which identity events are sent. Posts under way are kept in a set
 * that flush waits for. Failures to send are logged and go no further.
 */
import { arch, platform, release } from 'node:os';
import type { Logger, TelemetryRecord, TelemetrySink } from '@vorn/kernel';
import { maskEmail } from '../flags/FlagContext';

const COHORT_MS = 65 * 86_400 * 1000;
const APP_NAME = 'vorn-desktop';

export interface ProductAnalyticsOptions {
  /** Without a key nothing is sent. */
  projectKey: string;
  serviceUrl: string;
  appVersion: string;
  /** New for each run of the app. */
  appRunId: string;
  logger: Logger;
  fetch: typeof fetch;
  now?: () => number;
}

type BatchItem = { event: string; distinct_id: string; properties: Record<string, unknown>; timestamp: string };

/** Posts each event to the product-analytics service. The kernel hands it only what the user allows. */
export class ProductAnalyticsSink implements TelemetrySink {
  readonly #options: ProductAnalyticsOptions;
  /**
   * Posts that have not been answered yet; deliver adds each one and takes it out again once it
   * has settled.
   */
  readonly #sending = new Set<Promise<void>>();
  /** Whom the last event was about. */
  #distinctId: string | undefined;

  constructor(options: ProductAnalyticsOptions) {
    this.#options = options;
  }

  /** Never fails. Settles when the event has been answered. */
  async deliver(record: TelemetryRecord): Promise<void> {
    const { logger, projectKey } = this.#options;
    if (record.environment === 'development') {
      return logger.debug(`telemetry suppressed in development: '${record.name}'`);
    }
    if (!projectKey) return logger.debug(`telemetry suppressed, no key is configured: '${record.name}'`);
    // The batch is built before the first await, so calls to deliver that overlap still update the
    // remembered id in the order in which they were made.
    const sending = this.#post(this.#batchFor(record));
    this.#sending.add(sending);
    await sending;
    this.#sending.delete(sending);
  }

  async flush(): Promise<void> {
    // Waits for the posts under way at the moment of the call; one that starts later is not waited
    // for.
    await Promise.all(this.#sending);
  }

  /** The event, after what tells the service that the person is the one it knew under another id. */
  #batchFor(record: TelemetryRecord): BatchItem[] {
    const { logger, appVersion, appRunId, now = Date.now } = this.#options;
    const { name, data, installationId, environment } = record;
    const { primary } = record.identity;
    const email = primary?.email?.toLowerCase();
    const person = {
      is_fernhold_employee: primary?.attributes.isEmployee === true,
      ...(email && { cohortId: Math.floor(record.timestamp / COHORT_MS) }),
    };
    const before = this.#distinctId;
    // An empty email counts as none because of ||, so the event then goes under the installation
    // id. The email is in lower case, so another spelling of it is no change of identity.
    const distinctId = email || installationId;
    const identityChanged = distinctId !== before;
    const identify = Boolean(email) && identityChanged;
    this.#distinctId = distinctId;
    logger.debug(
      `telemetry track event='${name}' email=${email ? maskEmail(email) : 'none'} distinctIdKind=${email ? 'email' : 'installation'} identityChanged=${identityChanged} identify=${identify}`,
    );

    const timestamp = new Date(now()).toISOString();
    const item = (event: string, properties: Record<string, unknown>): BatchItem => ({
      event,
      distinct_id: distinctId,
      properties,
      timestamp,
    });
    // Order matters here: the identity events come before the event that relies on them. In the
    // event itself, data is spread first, so a field such as appName in the record cannot replace
    // the sink's own.
    return [
      ...(identify && before !== undefined ? [item('$create_alias', { alias: before })] : []),
      ...(identify ? [item('$identify', { $set: { email, ...person } })] : []),
      item(name, {
        ...data,
        installationId,
        appRunId,
        appName: APP_NAME,
        appVersion,
        platform: platform(),
        os_version: release(),
        os_arch: arch(),
        environment,
        ...person,
      }),
    ];
  }

  async #post(batch: BatchItem[]): Promise<void> {
    const { fetch: send, serviceUrl, projectKey, logger } = this.#options;
    try {
      const response = await send(`${serviceUrl.replace(/\/+$/, '')}/batch/`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ api_key: projectKey, batch }),
      });
      if (!response.ok) logger.error(`The analytics service answered with status ${response.status}`);
    } catch (error) {
      // Swallowing the failure here is what keeps deliver and flush from rejecting. The event is
      // not tried again.
      logger.error('An event could not be sent to the analytics service', error);
    }
  }
}
