/*
 * Lists the one domain object that the terminal plugin defines.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { terminalsObject } from './terminals';

export const terminalDefinitions: PluginDefinitions = { domainObjects: [terminalsObject] };
