/*
 * Gathers the board's domain objects into one set of plugin definitions.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { boardObject, windowObject } from './board';

export const workspaceBoardDefinitions: PluginDefinitions = { domainObjects: [boardObject, windowObject] };
