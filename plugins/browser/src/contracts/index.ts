export { browserPlugin } from './manifest';
export { pageObjectRef, pageObjectLabel, browserPaneUrl } from './pageObjects';
export {
  BROWSER_PANE_KIND,
  PAGE_URL_METADATA_KEY,
  BrowserPaneAddress,
  BrowserPage,
  BrowserCommand,
  browserPageKey,
  pageType,
  pagesObject,
} from './pages';
export {
  LOCAL_FILE_ORIGIN,
  LOOPBACK_ADDRESS_PATTERN,
  normalizeBrowserUrl,
  normalizeWebUrl,
  withoutSignIn,
  isWebUrl,
  localFileUrlFromPath,
  localFilePathFromUrl,
} from './urls';
