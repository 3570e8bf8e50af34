/*
 * Offers the marketplace's domain object in the kernel's definitions shape.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { marketplaceObject } from './marketplace';

export const marketplaceDefinitions: PluginDefinitions = { domainObjects: [marketplaceObject] };
