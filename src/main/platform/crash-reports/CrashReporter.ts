import type { Client, Envelope, Transport, TransportMakeRequestResponse } from '@sentry/core';
import type { ShellWindow } from '@vorn/desktop-shell';
import { z } from 'zod';
import type { PreferencesStore } from '../stores/PreferencesStore';
import { scrubBreadcrumb, scrubCrashEvent, scrubEnvelope } from './scrub';

interface CrashReporterOptions {
  /** The service's address with the project's public key in it. Without one nothing is sent. */
  url: string | undefined;
  version: string;
  isPackaged: boolean;
  preferences: Pick<PreferencesStore, 'allowDataCollection' | 'onDidChangeAllowDataCollection' | 'getInstallationId'>;
  logger: { debug(message: string): void };
}

/** One logged step of the program's start, in milliseconds since it began. */
export interface StartStep {
  name: string;
  at: number;
}

/** What a window sends when something failed there. */
const WindowReport = z.object({
  name: z.string().max(200),
  message: z.string().max(100_000),
  stack: z.string().max(200_000).optional(),
});
const CRASH_REPORT_CHANNEL = 'crash:report';

const PACKAGED_TRACE_SHARE = 0.1;
/** Reports that wait for the network. They lie in memory alone: on the disk they would lie as they are. */
const MAX_WAITING = 30;
const FLUSH_MS = 2000;

const DENIED = { deny: ['forwarded', '-ip', 'remote-', 'via', '-user'] };

const crashReportPrivacy = {
  userInfo: false,
  cookies: false,
  httpHeaders: { request: DENIED, response: DENIED },
  urlQueryParams: DENIED,
  httpBodies: [],
  genAI: { inputs: false, outputs: false },
  databaseQueryData: false,
  graphQL: { document: false, variables: false },
  stackFrameVariables: false,
};

/** Reports what failed, where the person allows it. Its client loads once the program shows; what fails before waits. */
export class CrashReporter {
  readonly #options: CrashReporterOptions;
  readonly #early: unknown[] = [];
  #client: Promise<Client> | undefined;

  constructor(options: CrashReporterOptions) {
    this.#options = options;
  }

  report(error: unknown): void {
    if (!this.#options.url) return;
    // A client that could not be loaded must not cause a report of itself, without end.
    if (this.#client) this.#client.then((client) => client.captureException(error)).catch(() => {});
    else if (this.#early.length < MAX_WAITING) this.#early.push(error);
  }

  /** Hears of what fails in a window. */
  follow(window: ShellWindow): void {
    window.on('crashed', () => this.report(new Error('The page of a window crashed.')));
    window.on('message', (channel, payload) => {
      const { data } = WindowReport.safeParse(channel === CRASH_REPORT_CHANNEL ? payload : undefined);
      if (data) this.report(Object.assign(new Error(data.message), { name: data.name, stack: data.stack }));
    });
  }

  /** Loads the client. From now on reports are sent. */
  async start(steps: readonly StartStep[] = []): Promise<void> {
    const { url, isPackaged, logger } = this.#options;
    if (!url || this.#client) return;
    this.#client = this.#createClient(url);
    const client = await this.#client;
    logger.debug(`Crash reports are ready${isPackaged ? '' : ': only the local viewer gets them'}.`);
    for (const error of this.#early.splice(0)) client.captureException(error);
    if (steps.length > 0 && Math.random() < (isPackaged ? PACKAGED_TRACE_SHARE : 1)) {
      client.captureEvent(await traceOf(steps));
    }
  }

  /** Settles when what was reported has been sent, or has to stay. */
  async flush(): Promise<void> {
    if (this.#early.length > 0) await this.start();
    await (await this.#client)?.flush(FLUSH_MS);
  }

  async #createClient(url: string): Promise<Client> {
    const { version, isPackaged, preferences } = this.#options;
    const core = await import('@sentry/core');
    const { nodeStackLineParser, ServerRuntimeClient } = await import('@sentry/core/server');

    const post = async ({ body }: { body: string | Uint8Array }): Promise<TransportMakeRequestResponse> => {
      const response = await fetch(core.getEnvelopeEndpointWithUrlEncodedAuth(client.getDsn()!), {
        method: 'POST',
        body: body as string | Uint8Array<ArrayBuffer>,
      });
      await response.body?.cancel();
      return { statusCode: response.status };
    };
    let refusals = 0;
    preferences.onDidChangeAllowDataCollection((isAllowed) => void (refusals += Number(!isAllowed)));
    /** How often the person had refused when a report was to be sent for the first time. */
    const refusalsBefore = new WeakMap<Envelope, number>();
    /** The person is asked at the last moment, and what they refuse is never sent later, not even once they allow it. */
    const sendWhatIsAllowed = (transportOptions: Parameters<typeof core.createTransport>[0]): Transport => {
      const transport = core.createTransport(transportOptions, post);
      const send = async (envelope: Envelope) => {
        if (!refusalsBefore.has(envelope)) refusalsBefore.set(envelope, refusals);
        const isAllowed = preferences.allowDataCollection && refusalsBefore.get(envelope) === refusals;
        return isAllowed ? transport.send(scrubEnvelope(envelope)) : {};
      };
      return { ...transport, send };
    };
    const client = new ServerRuntimeClient({
      dsn: url,
      release: `vorn-desktop@${version}`,
      environment: isPackaged ? 'stable' : 'development',
      platform: 'node',
      dataCollection: crashReportPrivacy,
      integrations: [core.dedupeIntegration()],
      stackParser: core.createStackParser(nodeStackLineParser()),
      beforeSend: scrubCrashEvent,
      beforeBreadcrumb: scrubBreadcrumb,
      transport: (transportOptions) =>
        core.makeOfflineTransport(sendWhatIsAllowed)({ ...transportOptions, createStore: memoryStore }),
    });
    core.getGlobalScope().setUser({ id: preferences.getInstallationId() });
    client.init();
    return client;
  }
}

function memoryStore() {
  const waiting: Envelope[] = [];
  return {
    async push(envelope: Envelope) {
      if (waiting.length < MAX_WAITING) waiting.push(envelope);
    },
    async unshift(envelope: Envelope) {
      waiting.unshift(envelope);
      waiting.length = Math.min(waiting.length, MAX_WAITING);
    },
    shift: async () => waiting.shift(),
  };
}

/** The program's start, from one logged step to the next. */
async function traceOf(steps: readonly StartStep[]) {
  const { uuid4 } = await import('@sentry/core');
  const began = performance.timeOrigin / 1000;
  const ids = { trace_id: uuid4(), span_id: uuid4().slice(16) };
  const spans = steps.map(({ name, at }, index) => ({
    ...ids,
    span_id: uuid4().slice(16),
    parent_span_id: ids.span_id,
    description: name,
    start_timestamp: began + (steps[index - 1]?.at ?? 0) / 1000,
    timestamp: began + at / 1000,
    data: {},
    status: 'ok',
  }));
  return {
    type: 'transaction' as const,
    transaction: 'startup',
    start_timestamp: began,
    timestamp: began + steps.at(-1)!.at / 1000,
    contexts: { trace: { ...ids, op: 'startup' } },
    spans,
  };
}
