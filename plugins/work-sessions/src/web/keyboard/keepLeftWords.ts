import type { PluginSdk } from '@vorn/kernel';
import {
  paneKindPoint,
  panesObject,
  sessionsWindowObject,
  workSessionStarterPoint,
} from '@vorn/plugin-work-sessions/contracts';
import { followDomainObject } from '../followDomainObject';
import { NEW_SESSION } from './places';
import { currentWish, leaveWish, typedFor, typedListeners, typedText } from './wish';

/**
 * What was typed for a pane that was not there waits for it. As soon as its session is left, or the page goes, the pane's
 * kind keeps the words where they last. Only kinds with drafts do: a file would change, or a shell run something, while
 * nobody sees it.
 */
export function keepLeftWords(sdk: PluginSdk): void {
  const { domainObjects, extensions, onDispose } = sdk;
  const keep = (isClosing: boolean) => {
    const opened = domainObjects.get(sessionsWindowObject)?.getState();
    if (typedFor.size === 0 || (!opened && !isClosing)) return;
    const keepFor = (workSessionId: string | null, paneId: string, kindKey: string | undefined) => {
      const left = typedFor.get(paneId);
      if (!left?.keys.length || (!isClosing && (left.isCovered || workSessionId === opened?.activeWorkSessionId)))
        return;
      const kind = extensions.list(paneKindPoint).find(({ key }) => key === kindKey)?.implementation;
      if (!kind?.keepWords) return;
      typedFor.delete(paneId);
      kind.keepWords({ workSessionId, paneId }, typedText(left.keys), left.isBegun);
    };
    const sessions = domainObjects.get(panesObject)?.getState().byWorkSession ?? {};
    for (const [workSessionId, { panes }] of Object.entries(sessions)) {
      for (const { id, kind } of panes) keepFor(workSessionId, id, kind);
    }
    keepFor(null, NEW_SESSION, extensions.list(workSessionStarterPoint)[0]?.metadata.paneKind);
  };
  const keepThoseLeft = () => keep(false);
  followDomainObject(sdk, sessionsWindowObject, keepThoseLeft);
  onDispose(typedListeners.add(keepThoseLeft));
  const onPageHide = () => {
    leaveWish(currentWish());
    keep(true);
  };
  window.addEventListener('pagehide', onPageHide);
  onDispose(() => window.removeEventListener('pagehide', onPageHide));
}
