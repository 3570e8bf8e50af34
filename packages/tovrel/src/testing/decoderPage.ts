// Runs in a frame with the policy of the app's pages: what makes functions of texts fails here.
import { loadDecoder } from '../core/decoders/loadDecoder';
import { transcodeKTX2 } from '../modules/ktx2';
import picture from './redAndBlue.ktx2?url';

// What tests put around each import() is missing in a frame.
Object.assign(window, {
  __vitest_browser_runner__: { wrapDynamicImport: (load: () => Promise<unknown>) => load() },
});

async function tryDecoder(): Promise<unknown> {
  const [first, second] = await Promise.all([loadDecoder('basis'), loadDecoder('basis')]);
  const response = await fetch(picture);
  const { width, height } = await transcodeKTX2(new Uint8Array(await response.arrayBuffer()));
  const draco = await loadDecoder<{ Decoder: unknown }>('draco');
  return { shared: first === second, width, height, draco: typeof draco.Decoder };
}

void tryDecoder()
  .catch((error: unknown) => String(error))
  .then((result) => window.parent.postMessage({ decoderPage: result }, '*'));
