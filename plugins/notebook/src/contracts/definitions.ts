/*
 * Bundles the notebook's domain object as definitions for the kernel.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { notebooksObject } from './notebooks';

export const notebookDefinitions: PluginDefinitions = { domainObjects: [notebooksObject] };
