import { type DomainObjectHandle, objectRef } from '@vorn/kernel';
import { type Pane, type panesObject, urlType } from '@vorn/plugin-work-sessions/contracts';
import { normalizeWebUrl } from '../contracts';

/** Shows a page of the web in a session's Browser pane: the one that is there already, or a new one. */
export async function openUrlInSession(
  panes: DomainObjectHandle<typeof panesObject>,
  workSessionId: string,
  address: string,
): Promise<{ pane: Pane; url: string }> {
  const url = normalizeWebUrl(address);
  const pane = await panes.methods.openObject({ workSessionId, ref: objectRef(urlType, url) });
  if (!pane) throw new Error('No pane in this session opens web pages.');
  return { pane, url };
}
