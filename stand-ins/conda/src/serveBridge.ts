/*
 * Answers the bridge's requests over a JSON-RPC connection. A request first meets the fault
 * planned for its method, which may hold it up, replace its answer or end the process. Then the
 * base environment is made if it is not there, and the handler from the table runs. What a handler
 * throws is sorted in `answer`: a refused change becomes an ordinary answer, the rest a
 * `ResponseError`. Requests share `base`, the promise of the base environment.
 */
import { setTimeout as delay } from 'node:timers/promises';
import type { BridgeErrorData, BridgeMethod, BridgeMethods } from '@vorn/plugin-environments/bridge';
import { type CancellationToken, ErrorCodes, type MessageConnection, ResponseError } from 'vscode-jsonrpc';
import { BASE, isEnvironment } from './environments/places';
import { Refusal, RequestFailure } from './failures';
import { plannedFault } from './faults';
import * as changes from './methods/changes';
import { createFromFile } from './methods/createFromFile';
import * as reads from './methods/reads';
import { findPythons } from './pythons';

type Handler<Method extends BridgeMethod> = (
  params: BridgeMethods[Method][0],
  course: changes.Course,
) => BridgeMethods[Method][1] | Promise<BridgeMethods[Method][1]>;

/**
 * The mapped type makes the compiler demand a handler for each method of the bridge, and
 * `serveBridge` registers the keys of this table.
 */
const handlers: { [Method in BridgeMethod]: Handler<Method> } = {
  'bridge.ping': () => ({}),
  'conda.info': reads.readInfo,
  'conda.list': reads.listPackages,
  'conda.create': changes.createEnvironment,
  'conda.create_from_file': createFromFile,
  'conda.clone': changes.cloneEnvironment,
  'conda.install': changes.installPackages,
  'conda.update': changes.updatePackages,
  'conda.remove': changes.removePackages,
  'conda_tools.describe_environments': reads.describeEnvironments,
  'conda_tools.find_distributions': reads.findDistributions,
  'conda_tools.list_channels': reads.listChannels,
  'conda_tools.add_channel': reads.addChannel,
  'conda_tools.remove_channel': reads.removeChannel,
  'conda_tools.resolve_channel': reads.resolveChannel,
  'repodata.find': reads.findPackages,
};

/** Why a change was refused is part of its answer; every other method fails. */
const answersRefusals = /^conda\.(?:create|install|update|remove)/;

const failureCodes: Partial<Record<Refusal['reason'], string>> = {
  not_signed_in: 'auth:not-signed-in',
  package_not_found: 'conda:package:not-found',
};

const REQUEST_CANCELLED = -32_800;

export function serveBridge(connection: MessageConnection): void {
  for (const method of Object.keys(handlers) as BridgeMethod[]) {
    connection.onRequest(method, (params: never, token: CancellationToken) => answer(method, params, token));
  }
  // Listening starts once the handlers are registered, so that no early request finds its method
  // unknown.
  connection.listen();
}

async function answer(method: BridgeMethod, params: never, token: CancellationToken): Promise<unknown> {
  const fault = await plannedFault(method);
  // This promise never settles, and as it comes before the check of the token, cancelling brings
  // no answer either.
  if (fault?.silent) return new Promise(() => {});
  // A cancelled request ends its wait early.
  if (fault) await delay(fault.delay, undefined, { signal: signalOf(token) }).catch(() => {});
  // From here on it is a matter of moments, so nothing is broken off.
  if (token.isCancellationRequested) throw new ResponseError(REQUEST_CANCELLED, 'The request was cancelled.');
  if (fault?.error !== undefined) throw new ResponseError(fault.error, `${method} fails by plan.`);
  // Compared with undefined, so a planned `null` is an answer too. Neither the base nor the
  // handler is reached then.
  if (fault?.result !== undefined) return fault.result;
  // A planned exit strikes once half is linked or, for a method that links nothing, at
  // `endAfter(1)` below, when the work is done but its answer has not been sent.
  const endAfter = (share: number) => {
    if (fault?.exit && share >= 0.5) process.exit(1);
  };
  try {
    // Requests that arrive together wait for the same promise, so they do not make the base twice.
    // A ping does without it.
    if (method !== 'bridge.ping') await (base ??= prepareBase().catch(tryBaseAgain));
    const result = await (handlers[method] as Handler<typeof method>)(params, { onLinked: endAfter });
    endAfter(1);
    return result;
  } catch (error) {
    if (error instanceof Refusal && answersRefusals.test(method)) return error.toTransaction();
    throw responseErrorOf(error);
  }
}

let base: Promise<void> | undefined;

function tryBaseAgain(error: unknown): never {
  // A rejected promise kept here would fail all later requests but pings; with it cleared, the
  // next one tries again.
  base = undefined;
  throw error;
}

/** The environment that every conda has. */
async function prepareBase(): Promise<void> {
  if (await isEnvironment(BASE)) return;
  // The list has the oldest first, so its last is the newest. Without any Python the base is made
  // with no packages.
  const [python] = (await findPythons()).slice(-1);
  const specs = python ? [`python==${python.version}`] : [];
  await changes.makeEnvironment(BASE, { specs, channels: ['defaults'] }, { onLinked: () => {} });
}

function signalOf(token: CancellationToken): AbortSignal {
  const controller = new AbortController();
  // The token may have been cancelled before this runs, so its state is read as well as its event.
  if (token.isCancellationRequested) controller.abort();
  token.onCancellationRequested(() => controller.abort());
  return controller.signal;
}

function responseErrorOf(error: unknown): ResponseError<BridgeErrorData> {
  const message = error instanceof Error ? error.message : String(error);
  if (error instanceof Refusal) {
    const code = failureCodes[error.reason];
    return new ResponseError(ErrorCodes.InternalError, message, {
      message,
      details: error.details,
      ...(code && { code }),
    });
  }
  if (error instanceof RequestFailure) {
    return new ResponseError(ErrorCodes.InvalidParams, message, { message, ...(error.code && { code: error.code }) });
  }
  // Refusals and request failures have returned above, so what is logged here is an error of no
  // expected kind.
  console.error(error);
  return new ResponseError(ErrorCodes.InternalError, message, { message });
}
