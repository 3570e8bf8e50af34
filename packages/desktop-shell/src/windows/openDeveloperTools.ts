import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';

/** Opens the developer tools of a page; with a position they show the element there. */
export async function openDeveloperTools(
  pipe: DevToolsPipe,
  { targetId, session }: { targetId: string; session: DevToolsSession },
  position?: { x: number; y: number },
): Promise<void> {
  const tools = await pipe.browser.send('Target.openDevTools', { targetId, panelId: 'elements' });
  if (!position) return;
  const { backendNodeId } = await session.send('DOM.getNodeForLocation', position);
  const { sessionId } = await pipe.browser.send('Target.attachToTarget', { targetId: tools.targetId, flatten: true });
  const expression = revealInTools(backendNodeId);
  await pipe.session(sessionId).send('Runtime.evaluate', { expression, awaitPromise: true });
  await pipe.browser.send('Target.detachFromTarget', { sessionId });
}

/**
 * Shows an element in the developer tools, from within: they take no such order from outside. Written as text, because
 * the modules are those of the tools' own page.
 */
const revealInTools = (backendNodeId: number) => `(async () => {
  const SDK = await import('./core/sdk/sdk.js');
  const Common = await import('./core/common/common.js');
  const UI = await import('./ui/legacy/legacy.js');
  // The tools choose an element by themselves first.
  const hasBegun = () => UI.Context.Context.instance().flavor(SDK.DOMModel.DOMNode);
  for (let attempt = 0; !hasBegun() && attempt < 100; attempt++) await new Promise((done) => setTimeout(done, 50));
  const target = SDK.TargetManager.TargetManager.instance().primaryPageTarget();
  const element = await new SDK.DOMModel.DeferredDOMNode(target, ${backendNodeId}).resolvePromise();
  await Common.Revealer.reveal(element);
})()`;
