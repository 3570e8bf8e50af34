export { developerPlugin } from './developerManifest';
export { DOMAIN_MAP_VISIBLE_CONTEXT_KEY, domainMapPlugin } from './domainMapManifest';
