import dracoWasm from 'draco3d/draco_decoder.wasm?url';
import basisWasm from 'three/examples/jsm/libs/basis/basis_transcoder.wasm?url';

export type DecoderKind = 'basis' | 'draco';

interface DecoderSource {
  /** Its code, ready to be started with its WebAssembly. */
  code: () => Promise<(wasmBinary: ArrayBuffer) => Promise<unknown>>;
  wasm: string;
}

const DECODER_SOURCES: Readonly<Record<DecoderKind, DecoderSource>> = {
  basis: {
    code: async () => {
      const { default: createTranscoder } = await import('virtual:basis-transcoder');
      return async (wasmBinary) => {
        const module = (await createTranscoder({ wasmBinary })) as { initializeBasis?: () => void };
        module.initializeBasis?.();
        return module;
      };
    },
    wasm: basisWasm,
  },
  draco: {
    code: async () => {
      const { default: createDecoder } = await import('virtual:draco-decoder');
      return (wasmBinary) =>
        new Promise((resolve, reject) => {
          // Wrapped, because the module has a `then` of its own, which never ends.
          const onModuleLoaded = (module: unknown) => resolve({ module });
          createDecoder({ wasmBinary, onModuleLoaded }).catch(reject);
        }).then((loaded) => (loaded as { module: unknown }).module);
    },
    wasm: dracoWasm,
  },
};

const loads = new Map<DecoderKind, Promise<unknown>>();

async function fetchWasm(url: string): Promise<ArrayBuffer> {
  const response = await fetch(url).catch((cause: unknown) => {
    throw new Error(`couldn't fetch ${url} - ${reasonOf(cause)}`, { cause });
  });
  if (!response.ok) throw new Error(`couldn't fetch ${url} (${response.status})`);
  return response.arrayBuffer();
}

function reasonOf(cause: unknown): string {
  return cause instanceof Error ? cause.message : String(cause);
}

async function load(kind: DecoderKind): Promise<unknown> {
  const { code, wasm } = DECODER_SOURCES[kind];
  const fetchedCode = code().catch((cause: unknown) => {
    // "Failed to fetch dynamically imported module: https://…"
    const [reason, file = `the ${kind} decoder`] = reasonOf(cause).split(/: (?=\w+:\/\/\S+$)/);
    throw new Error(`couldn't fetch ${file} - ${reason}`, { cause });
  });
  const [start, wasmBinary] = await Promise.all([fetchedCode, fetchWasm(wasm)]);
  return start(wasmBinary);
}

/** A large decoder, fetched when it is first wanted and then kept. A load that failed is tried again at the next call. */
export function loadDecoder<Decoder>(kind: DecoderKind): Promise<Decoder> {
  const loading = loads.get(kind) ?? load(kind);
  loads.set(kind, loading);
  loading.catch(() => loads.delete(kind));
  return loading as Promise<Decoder>;
}
