/** Runs in the worker of the extension, as `changeZoom` does. */
export async function setZoom(windowId: number, factor: number): Promise<void> {
  const [tab] = await chrome.tabs.query({ windowId });
  if (tab) await chrome.tabs.setZoom(tab.id, factor);
}
