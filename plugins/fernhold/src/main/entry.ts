/*
 * Builds the plugin that links a Fernhold account to the program. On registration it creates the
 * credential store and hands it to the account service, provides the account from both, and then
 * offers that account as a linked account and as the base of a model catalog. The order matters,
 * since each step takes what the one before it made.
 */
import {
  type Account,
  definePlugin,
  hostServicesOf,
  kernelAppObject,
  kernelOsObject,
  type PluginEntry,
} from '@vorn/kernel';
import { PACKAGE_SITE_CLIENT_ID } from '@vorn/plugin-core/contracts';
import { FERNHOLD_LINKED_ACCOUNT, FERNHOLD_MODEL_CATALOG, fernholdPlugin, type FernholdSession } from '../contracts';
import { type AccountServiceOptions, FernholdAccountService } from './account/FernholdAccountService';
import { createFernholdModelCatalog } from './catalog/createFernholdModelCatalog';
import { FernholdCredentialStore } from './credentials/FernholdCredentialStore';
import { provideAccount } from './provideAccount';

interface FernholdAccountOptions {
  /** Under which name the program signs people in, unless the configuration names another. */
  clientId?: string;
  credentials?: (userAgent: string) => FernholdCredentialStore;
  /**
   * Spread last over the service's options, so what is given here replaces the built ones.
   */
  service?: Partial<AccountServiceOptions>;
}

export function linkedAccountOf(session: FernholdSession | undefined): Account | null {
  if (session?.status !== 'authenticated') return null;
  const { userId, email, username } = session.user;
  const id = userId ?? email ?? username;
  return id ? { id, ...(email && { email }) } : null;
}

/** The account of the package platform: who is signed in, and the catalog of models that this opens. */
export function createFernholdAccountPlugin(options: FernholdAccountOptions = {}): PluginEntry {
  return definePlugin({
    register(sdk) {
      const { domainObjects, extensions, logger } = sdk;
      const { fetch } = hostServicesOf(sdk).net;
      const userAgent = `vorn-zudovuz/${domainObjects.get(kernelAppObject)?.getState().version ?? '0.0.0'}`;
      const credentials =
        options.credentials?.(userAgent) ??
        new FernholdCredentialStore({ userAgent, defaultClientId: options.clientId ?? '', logger });
      const service = new FernholdAccountService({
        credentials,
        fetch,
        logger,
        // Answers false where the object for the operating system is not provided, so the service
        // learns that no browser was opened.
        openExternal: async (url) => (await domainObjects.get(kernelOsObject)?.methods.openExternal({ url })) ?? false,
        ...options.service,
      });
      const account = provideAccount(sdk, { service, credentials });
      extensions.implement(fernholdPlugin.linkedAccounts[FERNHOLD_LINKED_ACCOUNT], {
        current: () => linkedAccountOf(account.session()),
        subscribe: account.subscribe,
      });
      extensions.implement(
        fernholdPlugin.modelCatalogs[FERNHOLD_MODEL_CATALOG],
        createFernholdModelCatalog({ ...account, fetch, credentials, logger }),
      );
    },
  });
}

/**
 * An empty variable counts as not set here, which ?? would not do.
 */
export const fernholdMainPlugin = createFernholdAccountPlugin({
  clientId: process.env.VORN_PACKAGE_SITE_CLIENT_ID || PACKAGE_SITE_CLIENT_ID,
});
