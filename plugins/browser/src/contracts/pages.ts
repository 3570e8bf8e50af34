import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { MAX_URL_LENGTH } from './urls';

export const BROWSER_PANE_KIND = 'vorn.browser/browser';

/** The key of a Browser pane's metadata that holds the address it shows. */
export const PAGE_URL_METADATA_KEY = 'url';

const PaneId = z.string().min(1).max(512);

export const BrowserPaneAddress = z.object({ workSessionId: PaneId, paneId: PaneId });
export type BrowserPaneAddress = z.infer<typeof BrowserPaneAddress>;

const Destination = BrowserPaneAddress.extend({ url: z.string().min(1).max(MAX_URL_LENGTH) });

const GuestAddress = BrowserPaneAddress.extend({
  /** The guest web view's id in the desktop shell. */
  webContentsId: z.int().positive(),
});

export const BrowserPage = GuestAddress.extend({
  /** Empty, like title and icon, until the guest first reports. */
  url: z.string().max(MAX_URL_LENGTH),
  title: z.string().max(512),
  faviconUrl: z.string().max(100_000),
  loading: z.boolean(),
  canGoBack: z.boolean(),
  canGoForward: z.boolean(),
  zoomFactor: z.number().positive(),
  /** The last failed load. */
  failure: z.object({ code: z.int(), description: z.string().max(512) }).optional(),
});
export type BrowserPage = z.infer<typeof BrowserPage>;

export const BrowserCommand = z.enum([
  'back',
  'forward',
  'reload',
  'hardReload',
  'zoomIn',
  'zoomOut',
  'resetZoom',
  'openDevTools',
]);
export type BrowserCommand = z.infer<typeof BrowserCommand>;

export function browserPageKey(workSessionId: string, paneId: string): string {
  return `${workSessionId}/${paneId}`;
}

export const pageType = defineObjectType({
  id: 'vorn.browser/page',
  description: 'The web page a Browser pane shows, keyed <workSessionId>/<paneId>.',
});

export const pagesObject = defineDomainObject({
  id: 'vorn.browser/pages',
  home: 'main',
  description: 'The web page each Browser pane shows: attaching its guest, navigation and page commands.',
  objectType: pageType,
  /** By `browserPageKey`. */
  state: z.object({ pages: z.record(z.string(), BrowserPage) }),
  lookup: (state, key) => state.pages[key],
  methods: {
    /** Answers the session partition that the pane's guest must use. */
    prepare: defineMethod(noValue, z.object({ partition: z.string().min(1) })),
    attach: defineMethod(GuestAddress, BrowserPage),
    /** Does nothing when the pane has another guest by now. */
    detach: defineMethod(GuestAddress, noValue),
    navigate: defineMethod(Destination, noValue),
    /** For an address with a name and a password, which the pane itself must not keep. Its guest may still have to come. */
    signIn: defineMethod(Destination, noValue),
    command: defineMethod(BrowserPaneAddress.extend({ command: BrowserCommand }), noValue),
    /** Whichever window shows the page asks the person first, where the page would when somebody leaves it. */
    mayClose: defineMethod(BrowserPaneAddress, z.boolean()),
    /** Whether the page would ask. */
    hasWords: defineMethod(BrowserPaneAddress, z.boolean()),
  },
});
