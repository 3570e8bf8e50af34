/*
 * Builds the whole agent in one process and hands back a handle to use and close it. State is kept
 * under one folder worked out from the environment, and one event hub is passed to sessions,
 * instances, permissions, questions and turns, with the event streams built on top of it. The
 * routes of the HTTP server are closures over these same objects, so a request and the returned
 * handle act on shared state. Some parts need the server's address before it exists and therefore
 * take a function that reads it later. Closing runs in a fixed order: the turns end first, then
 * leftover writes are made, then the connections and the remaining helpers go.
 */
import { spawn } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { type AgentClient, connectAgent } from '@vorn/agent-client';
import { Account } from './account/Account';
import { Credentials } from './account/Credentials';
import { loadConfig } from './config/loadConfig';
import { debugRoutes } from './debug/debugRoutes';
import { Faults } from './debug/Faults';
import type { Fault } from './debug/Faults';
import { fillSession } from './debug/fillSession';
import { startSampleItems } from './debug/sampleItems';
import { EventHub } from './events/EventHub';
import { EventStreams } from './events/EventStreams';
import { startHttpServer } from './http/HttpServer';
import { serveSignInPage } from './http/signInPage';
import { Instances } from './instances/Instances';
import { Catalog } from './marketplace/catalog/Catalog';
import { McpSignIns } from './mcp/McpSignIns';
import { ContextLengths } from './models/ContextLengths';
import { ListedModels } from './models/ListedModels';
import { Providers } from './models/Providers';
import { SampleProviders } from './models/sampleProviders';
import { scriptedModel } from './models/scripted/scriptedModel';
import { Permissions } from './permissions/Permissions';
import { Questions } from './permissions/Questions';
import { instanceRoutes } from './routes/instanceRoutes';
import { marketplaceRoutes } from './routes/marketplaceRoutes';
import { promptRoutes } from './routes/promptRoutes';
import { providerRoutes } from './routes/providerRoutes';
import { requestRoutes } from './routes/requestRoutes';
import { sessionRoutes } from './routes/sessionRoutes';
import { writeUnwritten } from './sessions/keptFiles';
import { packNowAndThen } from './sessions/packNowAndThen';
import { Reverts } from './sessions/Reverts';
import { Sessions } from './sessions/Sessions';
import { Snapshots } from './sessions/Snapshots';
import { createPlugins } from './tools/plugins';
import { closeBrokenSteps } from './turns/closeBrokenSteps';
import { Turns } from './turns/Turns';

const DEFAULT_PACE_MS = 12;

export type AgentOptions = {
  hostname?: string;
  /**
   * Left out, this becomes 0, which lets the operating system pick a free port; the real one is
   * then found in the url of the running agent.
   */
  port?: number;
  corsOrigins?: string[];
  /** Where the agent works when a request names no folder. */
  workingDirectory?: string;
  /**
   * Takes the place of process.env as a whole and is not merged with it. With {} no password is
   * set and the state goes to .local/state/vorn in the home folder, whatever the process itself
   * has set.
   */
  environment?: NodeJS.ProcessEnv;
  /** Milliseconds between two words of the scripted model. */
  pace?: number;
  /** Shows the sign-in page of an MCP server. */
  openInBrowser?: (url: string) => void;
};

export type RunningAgent = {
  url: string;
  username: string;
  password: string | undefined;
  /** Lets calls fail on purpose. */
  planFaults: (faults: Fault[]) => void;
  /** Gives a session a long past. */
  fillSession: (sessionID: string, count: number) => void;
  /** Breaks off all event streams. */
  cutStreams: () => void;
  /** A client with the right credentials. */
  client: (directory?: string) => AgentClient;
  /** The turns that are cut short tell of the reason; without one a person stopped them. */
  close: (reason?: Error) => Promise<void>;
};

/** Starts the agent in this process. */
export async function startAgent(options: AgentOptions = {}): Promise<RunningAgent> {
  const { environment = process.env, workingDirectory = process.cwd(), pace = DEFAULT_PACE_MS } = options;
  // An empty variable counts as unset here, because of || instead of ??. XDG_STATE_HOME=/tmp/s
  // gives /tmp/s/vorn, while VORN_STATE_DIR=/tmp/s is taken as it is, with no vorn added.
  const stateHome = environment.XDG_STATE_HOME || join(homedir(), '.local', 'state');
  const stateFolder = environment.VORN_STATE_DIR || join(stateHome, 'vorn');
  const password = environment.VORN_SERVER_PASSWORD;

  const events = new EventHub();
  const streams = new EventStreams(events);
  const sessions = new Sessions(join(stateFolder, 'sessions'), events);
  const snapshots = new Snapshots(join(stateFolder, 'snapshots'));
  const mcpSignIns = new McpSignIns({
    path: join(stateFolder, 'mcp-sign-ins.json'),
    // A function, since server is a const declared further down: reading it before the server has
    // started would throw a ReferenceError. The same holds for the catalog and the provider
    // routes.
    serverUrl: () => server.url,
    openInBrowser: options.openInBrowser ?? openInBrowser,
  });
  const instances = new Instances(events, environment, mcpSignIns);
  const credentials = new Credentials(join(stateFolder, 'credentials.json'));
  const account = new Account(join(stateFolder, 'account.json'));
  const scripted = (played?: string) => scriptedModel(pace, played);
  // Any text that is not empty turns this on, even 0 or false. Without it samples stays undefined,
  // and the sample sign-ins and debug routes are left out too.
  const samples = environment.VORN_AGENT_DEBUG ? new SampleProviders(credentials) : undefined;
  const listed = new ListedModels(join(stateFolder, 'models.json'));
  const contexts = new ContextLengths(join(stateFolder, 'context-lengths.json'));
  const isSignedIn = () => account.status().authenticated;
  const providers = new Providers({ credentials, environment, scripted, listed, contexts, isSignedIn, samples });
  const permissions = new Permissions(events);
  const questions = new Questions(events);
  const plugins = createPlugins(() => loadConfig(environment, workingDirectory).merged.plugin as string[]);
  const turns = new Turns({
    events,
    sessions,
    snapshots,
    instances,
    providers,
    permissions,
    questions,
    plugins,
  });
  const reverts = new Reverts();
  const stopPacking = packNowAndThen(join(stateFolder, 'sessions'), snapshots, () => turns.areAtRest);
  const faults = new Faults();
  const serveSignIn = serveSignInPage([account.signIns, ...(samples ? [samples.signIns] : [])], mcpSignIns);
  const sampleItems = environment.VORN_AGENT_DEBUG ? await startSampleItems() : undefined;
  const catalog = new Catalog(() => server.url, sampleItems?.items);

  const server = await startHttpServer({
    hostname: options.hostname ?? '127.0.0.1',
    port: options.port ?? 0,
    password,
    corsOrigins: options.corsOrigins ?? [],
    workingDirectory,
    routes: {
      ...sessionRoutes({ sessions, turns, instances, snapshots, reverts, events }),
      ...promptRoutes({ sessions, turns, instances, providers, reverts }),
      ...requestRoutes(permissions, questions),
      ...providerRoutes({ account, credentials, instances, providers, samples, serverUrl: () => server.url }),
      ...instanceRoutes({ instances, permissions, providers, streams, environment }),
      ...marketplaceRoutes(environment, instances, catalog),
      ...(environment.VORN_AGENT_DEBUG && debugRoutes({ environment, faults, streams, sessions, events })),
    },
    // The catalog is asked first; the sign-in pages get the request only when it returns something
    // falsy.
    servePage: (path, query, response) => catalog.servePage(path, response) || serveSignIn(path, query, response),
    beforeCall: (endpoint) => faults.apply(endpoint),
  });
  // Not awaited, so the agent is returned while this may still be running. A failure is logged and
  // does not stop the start.
  closeBrokenSteps({ sessions, snapshots, reverts, turns }).catch(console.error);

  return {
    url: server.url,
    username: 'vorn',
    password,
    // Fills the same Faults object that beforeCall consults, so this works without the debug
    // variable, which governs only the routes.
    planFaults: (planned) => faults.plan(planned),
    fillSession: (sessionID, count) => fillSession(sessionID, count, sessions, events),
    cutStreams: () => streams.cut(),
    client: (directory) => connectAgent({ baseUrl: server.url, username: 'vorn', password: password ?? '' }, directory),
    close: async (reason) => {
      stopPacking();
      // Awaited before the leftover writes, so that these come after the turns have been stopped.
      // Streams and server stay open until then.
      await turns.stopAll(reason);
      writeUnwritten();
      streams.close();
      server.close();
      sampleItems?.close();
      await Promise.all([instances.close(), snapshots.close()]);
    },
  };
}

/**
 * Detached, without shared streams and unreferenced, so the browser does not keep the agent's
 * process alive. The error listener is needed: where xdg-open is missing, spawn emits an error
 * event, which would be thrown if nobody listened.
 */
function openInBrowser(url: string): void {
  spawn('xdg-open', [url], { stdio: 'ignore', detached: true })
    .on('error', (error) => console.error(`No browser could be opened for ${url}:`, error.message))
    .unref();
}
