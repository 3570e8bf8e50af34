/*
 * Gathers the plugin's two domain objects into one value for the kernel.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { condaObject } from './conda';
import { condaRuntimeObject } from './condaRuntime';

export const environmentsDefinitions: PluginDefinitions = { domainObjects: [condaObject, condaRuntimeObject] };
