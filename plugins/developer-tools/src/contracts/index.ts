export { DEVELOPER_SETTINGS_CATEGORY, developerManifest } from './developerManifest';
export { DOMAIN_MAP_VISIBLE_CONTEXT_KEY, domainMapManifest } from './domainMapManifest';
