export { browserPlugin } from './manifest';
export { pageObjectRef, pageObjectLabel, browserPaneUrl } from './pageObjects';
export {
  BROWSER_PANE_KIND,
  PAGE_URL_METADATA_KEY,
  BrowserPage,
  BrowserCommand,
  browserPageKey,
  pagesObject,
} from './pages';
export {
  MAX_URL_LENGTH,
  normalizeBrowserUrl,
  normalizeWebUrl,
  withoutSignIn,
  isWebUrl,
  localFileUrlFromPath,
  localFilePathFromUrl,
} from './urls';
