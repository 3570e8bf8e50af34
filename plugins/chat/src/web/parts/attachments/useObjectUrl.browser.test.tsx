import { expect, it } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useObjectUrl } from './useObjectUrl';

it('a picture that comes back from the agent as text shows at once, as the file that was sent', async () => {
  const file = new File([new Uint8Array(600_000)], 'photo.png', { type: 'image/png' });
  const text = `data:image/png;base64,${'A'.repeat(800_000)}`;
  const given: Parameters<typeof useObjectUrl>[] = [
    // While the file is being read nobody knows its text.
    [file, undefined],
    [file, text],
    [text, text],
  ];
  const { result, rerender } = await renderHook((args) => useObjectUrl(...(args ?? [undefined])), {
    initialProps: given[0],
  });
  const url = result.current;
  expect(url).toMatch(/^blob:/);
  for (const args of given) {
    await rerender(args);
    expect(result.current).toBe(url);
  }
});
