/*
 * Checks in a real browser that useObjectUrl keeps one address while the same picture arrives in
 * different forms.
 */
import { expect, it } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { type Picture, useObjectUrl } from './useObjectUrl';

it('a picture that comes back from the agent shows at once, as the file that was sent', async () => {
  const bytes = [new Uint8Array(600_000)];
  const file = new File(bytes, 'photo.png', { type: 'image/png' });
  // The order matters: the second entry ties the URL to the held file, and only through that URL
  // is the third, a new File object, recognised.
  const given: Picture[] = [
    // While the file is being read nobody knows its name.
    { file },
    { file, url: 'blob:1234' },
    { file: new File(bytes, 'photo.png', { type: 'image/png' }), url: 'blob:1234' },
  ];
  const { result, rerender } = await renderHook((picture) => useObjectUrl(picture ?? {}), { initialProps: given[0] });
  const url = result.current;
  expect(url).toMatch(/^blob:/);
  for (const picture of given) {
    await rerender(picture);
    expect(result.current).toBe(url);
  }
});
