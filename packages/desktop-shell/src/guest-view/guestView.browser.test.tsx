import { expect, onTestFinished, test, vi } from 'vitest';
import { createGuestView } from './GuestView';

test('a page is drawn, and asks, only while its window is seen', async () => {
  const told: unknown[] = [];
  const openPort = (_channel: string, _opening: unknown, port: MessagePort) => {
    port.onmessage = ({ data }) => data.kind === 'shown' && told.push(data.isShown);
  };
  vi.stubGlobal('desktopShell', { openPort });
  const state = vi.spyOn(document, 'visibilityState', 'get');
  onTestFinished(() => {
    state.mockRestore();
    vi.unstubAllGlobals();
  });
  const view = createGuestView('reading', 'http://example.com/');
  view.setShown(true);
  for (const visibility of ['hidden', 'visible'] as const) {
    state.mockReturnValue(visibility);
    document.dispatchEvent(new Event('visibilitychange'));
  }
  await expect.poll(() => told).toEqual([true, false, true]);
  view.close();
});
