import { objectRef, type PluginSdk, requireObject } from '@vorn/kernel';
import { type Pane, panesObject, urlType } from '@vorn/plugin-work-sessions/contracts';
import { normalizeWebUrl, pagesObject, withoutSignIn } from '../contracts';

/** Shows a page of the web in a session's Browser pane: the one that is there already, or a new one. */
export async function openUrlInSession(
  { domainObjects }: PluginSdk,
  workSessionId: string,
  text: string,
): Promise<{ pane: Pane; url: string }> {
  const panes = requireObject(domainObjects, panesObject, "The session's panes are unavailable.");
  const address = normalizeWebUrl(text);
  const url = withoutSignIn(address);
  const pane = await panes.methods.openObject({ workSessionId, ref: objectRef(urlType, url) });
  if (!pane) throw new Error('No pane in this session opens web pages.');
  if (address !== url) {
    await domainObjects.get(pagesObject)?.methods.signIn({ workSessionId, paneId: pane.id, url: address });
  }
  return { pane, url };
}
