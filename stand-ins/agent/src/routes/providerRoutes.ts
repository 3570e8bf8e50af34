/*
 * Answers requests about model providers by handing each to the service that holds the state: the
 * account, the stored keys or the samples. The id of a provider decides which: a sample, if there
 * are samples, signs in through them, the scripted provider through the account, and the rest take
 * an API key. A sign-in goes through authorize first and then callback, which answers once it is
 * complete. Lists and key checks depend on the merged config of the request's directory.
 */
import { z } from 'zod';
import type { ProviderSignInMethod } from '@vorn/agent-client';
import type { Account } from '../account/Account';
import type { Credentials } from '../account/Credentials';
import { badRequest } from '../http/errors';
import { route } from '../http/route';
import type { Routes } from '../http/route';
import type { Instances } from '../instances/Instances';
import { SCRIPTED_PROVIDER } from '../models/Providers';
import type { Providers } from '../models/Providers';
import type { SampleProviders } from '../models/sampleProviders';

type Services = {
  account: Account;
  credentials: Credentials;
  instances: Instances;
  providers: Providers;
  samples: SampleProviders | undefined;
  /** Where the agent can be reached; known once it listens. */
  serverUrl: () => string;
};

export function providerRoutes({ account, credentials, instances, providers, samples, serverUrl }: Services): Routes {
  const provider = { providerID: z.string().min(1) };
  // Fails with a bad request for an id other than the scripted one. Authorize and callback ask the
  // samples first, because the id of a sample would be turned away here.
  const requireAccount = (providerID: string) => {
    if (providerID !== SCRIPTED_PROVIDER) throw badRequest(`${providerID} offers no sign-in; use an API key.`);
  };

  return {
    'provider.list': route({}, (_fields, { directory }) => {
      // Whoever chooses a model is not offered one that somebody took out of the file.
      instances.disposeOutdated();
      return providers.list(instances.get(directory).config.merged);
    }),
    'provider.auth': route({}, async (_fields, { directory }) => {
      const { all } = await providers.list(instances.get(directory).config.merged);
      const methodsOf = (id: string): ProviderSignInMethod[] | undefined => {
        if (id === SCRIPTED_PROVIDER) return [{ type: 'oauth', label: 'Sign in' }];
        // Without samples the condition is undefined, so the provider gets the API key as its one
        // method.
        return samples?.has(id) ? samples.methodsOf(id) : [{ type: 'api', label: 'API key' }];
      };
      return Object.fromEntries(all.map(({ id }) => [id, methodsOf(id)]));
    }),
    'provider.oauth.authorize': route(
      { ...provider, method: z.int().min(0), inputs: z.record(z.string(), z.string()).optional() },
      ({ providerID }) => {
        // The address is asked for on each request, since it is not known yet when the routes are
        // built.
        if (samples?.has(providerID)) return samples.authorize(providerID, serverUrl());
        requireAccount(providerID);
        return account.authorize(serverUrl());
      },
    ),
    'provider.oauth.callback': route(
      { ...provider, method: z.int().min(0), code: z.string().optional(), attemptID: z.string().optional() },
      async ({ providerID, attemptID, code }, { signal }) => {
        // A sample is completed with the code, the account by waiting for the attempt. Both get
        // the signal of the request.
        if (samples?.has(providerID)) await samples.complete(providerID, code, signal);
        else {
          requireAccount(providerID);
          await account.signIns.waitForApproval(attemptID, signal);
        }
        return true;
      },
    ),
    'provider.oauth.cancel': route({ ...provider, attemptID: z.string() }, ({ providerID, attemptID }) => {
      requireAccount(providerID);
      account.signIns.cancel(attemptID);
      return true;
    }),
    'auth.set': route(
      {
        ...provider,
        auth: z.strictObject({
          type: z.literal('api'),
          key: z.string().min(1),
          metadata: z.record(z.string(), z.string()).optional(),
        }),
      },
      async ({ providerID, auth }, { directory }) => {
        // The check has to come before the key is stored: if it rejects, `set` is not reached and
        // the stored credentials stay as they were.
        await providers.checkKey(providerID, auth.key, instances.get(directory).config.merged);
        credentials.set(providerID, auth);
        return true;
      },
    ),
    'auth.remove': route(provider, ({ providerID }) => {
      // The scripted provider has a sign-in instead of a stored key, so removing it means signing
      // out of the account.
      if (providerID === SCRIPTED_PROVIDER) account.signOut();
      else credentials.remove(providerID);
      return true;
    }),
    'vorn.authStatus': route({}, () => account.status()),
    'vorn.profile': route({}, () => account.profile()),
    'vorn.organization.set': route({ organizationId: z.string().nullable() }, ({ organizationId }) => {
      account.selectOrganization(organizationId);
      return true;
    }),
  };
}
