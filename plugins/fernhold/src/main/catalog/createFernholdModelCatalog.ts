/*
 * Offers the site's models to the local inference plugin, with the access state, the list and the
 * download addresses. List and download both go through ask, which reads the key and the domain,
 * sends the request, checks the answer and turns failures into messages for people. The key and
 * the domain are read anew for every request, so a new sign-in takes effect at once. Access comes
 * from the last published session, not from these requests.
 */
import { type Disposer, KernelError, type Logger, messageOf } from '@vorn/kernel';
import type { CatalogAccess, CatalogList, ModelCatalogSource } from '@vorn/plugin-local-inference/contracts';
import { z } from 'zod';
import type { FernholdSession } from '../../contracts';
import type { FernholdCredentialStore } from '../credentials/FernholdCredentialStore';
import { defaultSiteDomain, siteUrl, withinAnswerTime } from '../site';
import { CatalogAnswer, mapCatalogModel } from './catalogModels';

/**
 * A null key means that nobody is signed in. Neither getter is expected to reject;
 * createFernholdModelCatalog catches their failures before they get here.
 */
interface Site {
  fetch: typeof fetch;
  getApiKey(): Promise<string | null>;
  getSiteDomain(): Promise<string>;
}

const DownloadAnswer = z.object({ download_url: z.url() });

const refusal = (message: string) => new KernelError('BUSINESS', message);

const catalogModelsUrl = (domain: string) => `${siteUrl(domain)}/api/ai/model/models`;

/**
 * One text for each way in which ask can refuse, so that listing and downloading share the code
 * but not the wording.
 */
interface Messages {
  signedOut: string;
  unreachable: string;
  forbidden: string;
  invalid: string;
}

const LIST_MESSAGES: Messages = {
  signedOut: 'Sign in to your Fernhold account (Settings → Account) to view the model catalog.',
  unreachable: 'The Fernhold model catalog could not be loaded.',
  forbidden: 'Your Fernhold account does not have access to the model catalog.',
  invalid: 'The Fernhold model catalog returned an invalid response.',
};
const DOWNLOAD_MESSAGES: Messages = {
  signedOut: 'Sign in to your Fernhold account to download models.',
  unreachable: 'The model download could not be started.',
  forbidden: 'Your Fernhold account does not have access to this model.',
  invalid: 'The model download returned an invalid response.',
};

async function ask<Schema extends z.ZodType>(
  { fetch, getApiKey, getSiteDomain }: Site,
  path: string,
  schema: Schema,
  messages: Messages,
  signal?: AbortSignal,
): Promise<z.output<Schema>> {
  // Without a key the call ends here, before the domain is read or anything is sent.
  const key = await untilAborted(getApiKey(), signal);
  if (!key) throw refusal(messages.signedOut);
  const domain = await untilAborted(getSiteDomain(), signal);
  const headers = { Accept: 'application/json', Authorization: `Bearer ${key}`, 'X-Fernhold-Api-Version': '3' };
  // The time limit starts only now, so a long wait for the keychain does not use it up.
  const request = { headers, signal: withinAnswerTime(signal) };
  const response = await fetch(catalogModelsUrl(domain) + path, request).catch(() => {
    // A cancel has to surface as the caller's own reason. What remains, such as a lost connection
    // or a timeout, is told as unreachable.
    signal?.throwIfAborted();
    throw refusal(messages.unreachable);
  });
  if (!response.ok) {
    // Only 401 and 403 speak of the account; a 404 or a 500 gets the same message as a failed
    // connection.
    throw refusal([401, 403].includes(response.status) ? messages.forbidden : messages.unreachable);
  }
  const answer = schema.safeParse(await response.json().catch(() => undefined));
  // An abort while the body is read also leaves undefined behind, so this must come before the
  // check below, or a cancel would be told as an invalid response.
  signal?.throwIfAborted();
  if (!answer.success) throw refusal(messages.invalid);
  return answer.data;
}

/** A keychain may wait for the person's password. */
async function untilAborted<Value>(value: Promise<Value>, signal?: AbortSignal): Promise<Value> {
  if (!signal) return value;
  // A signal that has already fired sends no further event, so the listener below would wait in
  // vain.
  signal.throwIfAborted();
  return new Promise<Value>((resolve, reject) => {
    // This ends the wait but not the read itself, whose later result is ignored because the
    // promise is already settled.
    const abort = () => reject(signal.reason as Error);
    signal.addEventListener('abort', abort, { once: true });
    // The listener is removed once the value settles, so that a signal that outlives many calls
    // does not gather them.
    value.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
  });
}

/**
 * The list lives at the base address itself, hence the empty path. No signal is passed, so only
 * the time limit can end the request early.
 */
export const listCatalogModels = async (site: Site): Promise<CatalogList> =>
  mapCatalogModel(await ask(site, '', CatalogAnswer, LIST_MESSAGES));

export async function getModelDownloadUrl(
  site: Site,
  modelId: string,
  quantizationId: string,
  signal: AbortSignal,
): Promise<string> {
  // Encoding keeps each id within one segment of the path: 'a/b' becomes 'a%2Fb'.
  const path = `/${encodeURIComponent(modelId)}/files/${encodeURIComponent(quantizationId)}/download`;
  return (await ask(site, path, DownloadAnswer, DOWNLOAD_MESSAGES, signal)).download_url;
}

/**
 * No session yet means that the first check is still to come, which differs from being signed out.
 * An error session already has the shape needed and is passed on as it is.
 */
export function catalogAccessOf(session: FernholdSession | undefined): CatalogAccess {
  switch (session?.status) {
    case undefined:
      return { status: 'resolving' };
    case 'anonymous':
      return { status: 'signed-out' };
    case 'authenticated':
      // The key tells one account from another, so the user id comes first and the email serves
      // only where the id is missing.
      return { status: 'signed-in', accountKey: session.user.userId ?? session.user.email ?? '' };
    case 'error':
      return session;
  }
}

interface CatalogOptions extends Required<Pick<ModelCatalogSource, 'signIn' | 'cancelSignIn'>> {
  /** The last session that was published. */
  session: () => FernholdSession | undefined;
  /**
   * Only its completion matters; the outcome is read through session.
   */
  resolveSession: () => Promise<unknown>;
  subscribe: (listener: () => void) => Disposer;
  fetch: typeof fetch;
  credentials: Pick<FernholdCredentialStore, 'getApiKey' | 'getSiteDomain'>;
  logger: Pick<Logger, 'warn'>;
}

/** The site's models, for whoever is signed in. */
export function createFernholdModelCatalog(options: CatalogOptions): ModelCatalogSource {
  const { session, resolveSession, subscribe, fetch, credentials, logger, signIn, cancelSignIn } = options;
  const site: Site = {
    fetch,
    getApiKey: () =>
      credentials.getApiKey().catch((error: unknown) => {
        // An unreadable key is logged and then treated as none, so the person is asked to sign in
        // rather than shown a technical error.
        logger.warn(`Could not read the Fernhold API key: ${messageOf(error)}`);
        return null;
      }),
    // A domain that cannot be read falls back to the default one instead of failing the request.
    getSiteDomain: () => credentials.getSiteDomain().catch(() => defaultSiteDomain),
  };
  return {
    access: () => catalogAccessOf(session()),
    resolveAccess: resolveSession,
    subscribe,
    list: () => listCatalogModels(site),
    downloadUrl: ({ modelId, quantizationId }, signal) => getModelDownloadUrl(site, modelId, quantizationId, signal),
    signIn,
    cancelSignIn,
  };
}
