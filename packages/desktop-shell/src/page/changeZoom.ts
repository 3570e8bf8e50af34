/** The part of the browser's extension interface that is used here. */
declare global {
  const chrome: {
    tabs: {
      query(filter: object): Promise<{ id: number }[]>;
      getZoom(id: number): Promise<number>;
      setZoom(id: number, factor: number): Promise<void>;
    };
  };
}

/** One step larger or smaller, or 0 for the actual size. All pages of the same host follow. */
export async function changeZoom(step: -1 | 0 | 1): Promise<void> {
  const factors = [0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3];
  const [tab] = await chrome.tabs.query({});
  if (!tab) return;
  const current = await chrome.tabs.getZoom(tab.id);
  const index = factors.findIndex((factor) => factor > current - 0.01);
  const wanted = step === 0 ? 1 : (factors[index + step] ?? current);
  await chrome.tabs.setZoom(tab.id, wanted);
}
