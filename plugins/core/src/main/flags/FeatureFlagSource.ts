/*
 * Turns the current identity into flag values and tells subscribers whenever these are replaced. A
 * new identity first gets the values stored for it, then a service client of its own, whose
 * answers are stored and published as they come. A counter ties each client and callback to the
 * identity it was opened for. Until something has been published, values() returns null.
 */
import type { FlagSource, FlagValue, IdentityState, Logger } from '@vorn/kernel';
import { describeFlagContext, flagContextOf } from './FlagContext';
import type { FlagServiceClient, OpenFlagServiceClient } from './FlagServiceClient';
import type { KnownFlagValues } from './KnownFlagValues';
import { serviceContextOf } from './serviceContext';

export interface FeatureFlagSourceOptions {
  serviceUrl: string;
  environmentId: string;
  appVersion: string;
  logger: Logger;
  known: KnownFlagValues;
  openClient: OpenFlagServiceClient;
}

/** Evaluates the flags for whoever is signed in. Values hold until newer ones are there, also without any service. */
export class FeatureFlagSource implements FlagSource {
  readonly #options: FeatureFlagSourceOptions;
  readonly #listeners = new Set<() => void>();
  #values: Record<string, FlagValue> | null = null;
  #client: FlagServiceClient | undefined;
  #identified: string | undefined;
  /** Counts the identities, so that a late answer for an earlier one is recognised. */
  #attempt = 0;
  #disposed = false;

  constructor(options: FeatureFlagSourceOptions) {
    this.#options = options;
  }

  values(): Readonly<Record<string, FlagValue>> | null {
    return this.#values;
  }

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  async identify(identity: IdentityState): Promise<void> {
    const context = flagContextOf(identity);
    const text = JSON.stringify(context);
    // Contexts are compared as JSON text, so an equal identity in a new object opens no second
    // client.
    if (this.#disposed || text === this.#identified) return;
    this.#identified = text;
    this.#attempt += 1;
    const attempt = this.#attempt;
    const isCurrent = () => attempt === this.#attempt;
    const { logger, known, openClient, appVersion, serviceUrl, environmentId } = this.#options;

    logger.info(`Feature flags are evaluated for ${describeFlagContext(context)}`);
    // Not awaited, so stored values for the new identity go out without waiting for the old client
    // to shut down.
    void this.#client?.close();
    this.#client = undefined;
    const before = known.get(context);
    if (before) this.#publish(before);
    try {
      const client = await openClient({
        serviceUrl,
        environmentId,
        context: serviceContextOf(context, appVersion),
        logger,
        onValues: (values) => {
          if (!isCurrent()) return;
          known.set(context, values);
          this.#publish(values);
        },
      });
      // Another identity or a dispose may have come while the client was opening. The field does
      // not hold this client yet, so nobody else would close it.
      if (!isCurrent()) {
        await client.close();
        return;
      }
      this.#client = client;
      await client.start();
    } catch (error) {
      logger.error('Feature-flag identification failed', error);
    }
    // Nobody knows better than the defaults.
    if (isCurrent() && !this.#values) this.#publish({});
  }

  async dispose(): Promise<void> {
    this.#disposed = true;
    // Makes isCurrent false for a client still being opened, which then closes itself, and for
    // late values, which are neither stored nor published.
    this.#attempt += 1;
    this.#listeners.clear();
    await this.#client?.close();
  }

  #publish(values: Record<string, FlagValue>): void {
    // Listeners are handed no values and have to ask values(), so the field is set before they are
    // called.
    this.#values = values;
    for (const listener of this.#listeners) listener();
  }
}
