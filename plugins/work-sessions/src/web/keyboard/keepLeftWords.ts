import type { PluginSdk } from '@vorn/kernel';
import { paneKindPoint, panesObject, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { followDomainObject } from '../followDomainObject';
import { isRecent, PATIENCE_MS } from './lastDeed';
import { currentWish, leaveWish, typedFor, typedText } from './wish';

/**
 * What was typed for a pane whose session was left before it was there: whoever comes back soon has it typed there. Else,
 * and before the page goes, the pane's kind keeps the words.
 */
export function keepLeftWords(sdk: PluginSdk): void {
  const { domainObjects, extensions, onDispose } = sdk;
  const keep = (isClosing: boolean) => {
    if (typedFor.size === 0) return;
    const open = domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
    const sessions = domainObjects.get(panesObject)?.getState().byWorkSession ?? {};
    for (const [workSessionId, { panes }] of Object.entries(sessions)) {
      for (const pane of panes) {
        const left = typedFor.get(pane.id);
        if (!left || (!isClosing && (left.isCovered || workSessionId === open || isRecent(left.since)))) continue;
        const kind = extensions.list(paneKindPoint).find(({ key }) => key === pane.kind)?.implementation;
        if (!kind?.keepWords) continue;
        typedFor.delete(pane.id);
        kind.keepWords({ workSessionId, pane }, typedText(left.keys));
      }
    }
  };
  followDomainObject(sdk, sessionsWindowObject, () => void setTimeout(keep, PATIENCE_MS, false));
  const onPageHide = () => {
    leaveWish(currentWish());
    keep(true);
  };
  window.addEventListener('pagehide', onPageHide);
  onDispose(() => window.removeEventListener('pagehide', onPageHide));
}
