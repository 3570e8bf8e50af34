/*
 * Tries the decoders in a real browser, from the fetch to a drawn picture, with failures of the
 * network and a strict page policy in between. The order of the tests counts: loadDecoder keeps a
 * load that succeeded, so each failure has to be provoked before the first success of that decoder
 * on this page.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { transcodeKTX2 } from '../../modules/ktx2';
import { closePictures, openPicture } from '../../testing/drawing';
import picture from '../../testing/redAndBlue.ktx2?url';
import { box } from '../geometry';
import { Texture } from '../materials';
import { Mesh } from '../scene';
import { loadDecoder } from './loadDecoder';

afterEach(closePictures);

it('a decoder that could not be fetched is tried again, and then loaded once for all', async () => {
  // Only the first fetch fails; later ones reach the network.
  const fetched = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new Error('offline'));
  await expect(Promise.all([loadDecoder('basis'), loadDecoder('basis')])).rejects.toThrow(
    /couldn't fetch .* - offline/,
  );
  const [first, second] = await Promise.all([loadDecoder('basis'), loadDecoder('basis')]);
  // Two calls at once share one load, so four calls make two fetches: the failed one and the good
  // one.
  expect([first === second, fetched.mock.calls.length]).toEqual([true, 2]);
  fetched.mockRestore();
});

it('a decoder whose code could not be fetched says which file that is', async () => {
  // Blocked in the browser itself, because a dynamic import does not go through window.fetch.
  await cdp().send('Network.enable');
  await cdp().send('Network.setBlockedURLs', { urls: ['*draco-decoder*'] });
  await expect(loadDecoder('draco')).rejects.toThrow(/^couldn't fetch http\S+draco-decoder - Failed to fetch/);
  await cdp().send('Network.disable');
  expect(await loadDecoder('draco')).toHaveProperty('Decoder');
});

it('decoders run under the policy of our pages', async () => {
  const frame = document.createElement('iframe');
  // Listens before the frame is added, so its answer cannot be missed.
  const answer = new Promise((resolve) => {
    window.addEventListener('message', ({ data }) => data?.decoderPage && resolve(data.decoderPage));
  });
  const script = new URL('../../testing/decoderPage.ts', import.meta.url).href;
  // This policy lets WebAssembly compile but forbids eval, so a decoder that builds code from
  // strings would fail here.
  frame.srcdoc = `<meta http-equiv="Content-Security-Policy" content="script-src 'self' 'wasm-unsafe-eval'">
    <script type="module" src="${script}"></script>`;
  document.body.append(frame);
  expect(await answer).toEqual({ shared: true, width: 32, height: 32, draco: 'function' });
  frame.remove();
});

it('a KTX2 file is a picture like others, and a broken one says so', async () => {
  const map = new Texture({ url: picture, filter: 'nearest' });
  await map.ready;
  const pixel = openPicture([new Mesh({ geometry: box(2), material: { map, unlit: true } })]).draw();
  const [left, right] = [pixel(6, 16), pixel(26, 16)];
  expect([left[0] > 240, left[2] < 15, right[0] < 15, right[2] > 240]).toEqual([true, true, true, true]);
  await expect(transcodeKTX2(new Uint8Array(100))).rejects.toThrow('not a valid KTX2 file');
});
