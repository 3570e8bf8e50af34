/*
 * Looks up the pane that belongs to a page and works out which of the pane's fields differ from
 * that page. Both functions are pure: the caller passes in the state and applies the update
 * itself.
 */
import type { StateOf } from '@vorn/kernel';
import type { Pane, PaneUpdateInput, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { BROWSER_PANE_KIND, type BrowserPage, PAGE_URL_METADATA_KEY, pageObjectRef } from '../contracts';

const NO_ICON = 'globe';

export function findBrowserPane(
  { byWorkSession }: StateOf<typeof panesObject>,
  workSessionId: string,
  paneId: string,
): Pane | undefined {
  // An unknown session counts as one without panes.
  const { panes = [] } = byWorkSession[workSessionId] ?? {};
  return panes.find(({ id, kind }) => id === paneId && kind === BROWSER_PANE_KIND);
}

/** What a pane has to take over from its page; undefined when it has it already. */
export function paneUpdateFor(pane: Pane, page: BrowserPage, isWindows: boolean): PaneUpdateInput | undefined {
  const { workSessionId, paneId, url, faviconUrl } = page;
  // A blank page title leaves the pane's title as it is.
  const title = page.title.trim() || pane.title;
  const iconKey = faviconUrl || NO_ICON;
  const object = pageObjectRef(url, isWindows);
  // A pane without an icon counts as showing the globe, so a page without a favicon causes no
  // update there.
  const hasIcon = iconKey === (pane.iconKey ?? NO_ICON);
  const isInStep =
    title === pane.title &&
    hasIcon &&
    object.type === pane.object?.type &&
    object.id === pane.object.id &&
    url === pane.metadata[PAGE_URL_METADATA_KEY];
  if (isInStep) return undefined;
  // The other metadata keys are copied along, since the update carries a whole metadata object.
  const metadata = { ...pane.metadata, [PAGE_URL_METADATA_KEY]: url };
  return { workSessionId, paneId, title, object, metadata, ...(!hasIcon && { iconKey }) };
}
