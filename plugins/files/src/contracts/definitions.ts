/*
 * Gathers the domain objects for documents and open files in one value.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { documentsObject } from './documents';
import { openFilesObject } from './openFiles';

export const filesDefinitions: PluginDefinitions = { domainObjects: [documentsObject, openFilesObject] };
