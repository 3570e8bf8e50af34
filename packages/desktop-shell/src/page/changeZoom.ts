/** The part of the browser's extension interface that is used here. */
declare global {
  const chrome: {
    tabs: {
      query(filter: object): Promise<{ id: number }[]>;
      getZoom(id: number): Promise<number>;
      /** The factor 0 stands for what all pages have. */
      setZoom(id: number, factor: number): Promise<void>;
    };
    settingsPrivate: { setDefaultZoom(factor: number): Promise<boolean> };
  };
}

/**
 * One step larger or smaller, or 0 for the actual size. All pages follow: the browser lays a bubble of its own over a page
 * that is zoomed alone.
 */
export async function changeZoom(step: -1 | 0 | 1): Promise<void> {
  const factors = [0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3];
  const [tab] = await chrome.tabs.query({});
  if (!tab) return;
  const current = await chrome.tabs.getZoom(tab.id);
  const index = factors.findIndex((factor) => factor > current - 0.01);
  const wanted = step === 0 ? 1 : (factors[index + step] ?? current);
  await chrome.settingsPrivate.setDefaultZoom(wanted);
  // Earlier versions zoomed the pages of a host alone, and those would stay as they are.
  if (Math.abs((await chrome.tabs.getZoom(tab.id)) - wanted) > 0.01) await chrome.tabs.setZoom(tab.id, 0);
}
