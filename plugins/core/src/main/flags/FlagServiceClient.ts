import { messageOf, type FlagValue, type Logger } from '@vorn/kernel';
import type { LDContext } from 'launchdarkly-node-client-sdk';

const START_LIMIT_SECONDS = 5;

export interface FlagServiceClient {
  /** Settles once the values are known, or will not be for now. They still arrive when the service can be reached. */
  start(): Promise<void>;
  close(): Promise<void>;
}

export interface FlagServiceClientOptions {
  serviceUrl: string;
  environmentId: string;
  context: LDContext;
  logger: Logger;
  /** Hears all values whenever one has changed. */
  onValues: (values: Record<string, FlagValue>) => void;
}

export type OpenFlagServiceClient = (options: FlagServiceClientOptions) => Promise<FlagServiceClient>;

/** Follows the flags of one context. Tells the service nothing but that context. */
export const openFlagServiceClient: OpenFlagServiceClient = async ({
  serviceUrl,
  environmentId,
  context,
  logger,
  onValues,
}) => {
  const { initialize } = await import('launchdarkly-node-client-sdk');
  const client = initialize(environmentId, context, {
    baseUrl: serviceUrl,
    streamUrl: serviceUrl,
    eventsUrl: serviceUrl,
    sendEvents: false,
    diagnosticOptOut: true,
    // Else the context, with its e-mail address, would stand in addresses, and addresses stand in logs.
    useReport: true,
    logger: { ...clientLogger(logger) },
  });
  let closed = false;
  const tell = () => {
    if (!closed) onValues(usableValues(client.allFlags()));
  };
  client.on('change', tell);
  // A client that could not start does not open its stream by itself.
  void client.waitUntilReady().then(() => {
    if (!closed) client.setStreaming(true);
  });

  return {
    async start() {
      try {
        await client.waitForInitialization(START_LIMIT_SECONDS);
        tell();
      } catch (error) {
        if (closed) return;
        if (error instanceof Error && error.name === 'LaunchDarklyTimeoutError') {
          logger.warn(
            `The feature-flag client did not initialise within ${START_LIMIT_SECONDS} s; the last known values and defaults are used until flags stream in.`,
          );
        } else {
          logger.error(`The feature-flag client could not start: ${messageOf(error)}`);
        }
      }
    },
    async close() {
      closed = true;
      await client.close();
    },
  };
};

function usableValues(flags: Readonly<Record<string, unknown>>): Record<string, FlagValue> {
  const usable = Object.entries(flags).filter((entry): entry is [string, FlagValue] =>
    ['boolean', 'string', 'number'].includes(typeof entry[1]),
  );
  return Object.fromEntries(usable);
}

const PERSONAL_FIELDS = /("(?:email|name|firstName|lastName|username)"\s*:\s*)"(?:[^"\\]|\\.)*"/g;

function clientLogger(logger: Logger) {
  return {
    debug: (message: string) => logger.debug(message.replace(PERSONAL_FIELDS, '$1"***"')),
    info: (message: string) => logger.info(message),
    warn: (message: string) => logger.warn(message),
    error: (message: string) => logger.error(message),
  };
}
