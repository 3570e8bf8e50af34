export {
  DEVELOPER_SETTINGS_CATEGORY,
  developerPlugin,
  developerManifest,
  developerDefinitions,
} from './developerManifest';
export {
  DOMAIN_MAP_VISIBLE_CONTEXT_KEY,
  domainMapPlugin,
  domainMapManifest,
  domainMapDefinitions,
} from './domainMapManifest';
