import type { PluginDefinitions } from '@vorn/kernel';
import { pagesObject, pageType } from './pages';

export const browserDefinitions: PluginDefinitions = { domainObjects: [pagesObject], objectTypes: [pageType] };
