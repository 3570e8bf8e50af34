/*
 * Bundles the account domain object into one PluginDefinitions value.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { accountObject } from './account';

export const fernholdDefinitions: PluginDefinitions = { domainObjects: [accountObject] };
