/**
 * Shows an element in the developer tools, from within: they take no such order from outside. Written as text, because
 * the modules are those of the tools' own page.
 */
export const revealInTools = (backendNodeId: number) => `(async () => {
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
