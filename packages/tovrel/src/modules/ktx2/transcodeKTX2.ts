/*
 * Turns the bytes of a KTX2 file into a compressed format that the graphics card supports, or into
 * plain RGBA. transcodeKTX2 loads the decoder, opens the file and makes sure it is released. In
 * between, transcode checks the file, lets targetFormat choose by size, alpha and card, and
 * converts the levels. What the card supports is asked once and kept for later calls.
 */
import { loadDecoder } from '../../core/decoders/loadDecoder';
import type { CompressedPixels, RawPixels } from '../../core/materials';

/** The transcoder's numbers for the formats that it can make. */
const TRANSCODER_FORMATS = { astc: 10, bc7: 6, bc3: 3, bc1: 2, etc2: 1, 'etc2-rgb': 0, rgba: 13 } as const;
export type TargetFormat = keyof typeof TRANSCODER_FORMATS;

/**
 * These types describe the loaded decoder to the compiler only; nothing checks them at run time.
 * Some answers may be numbers, so they are tested for truth and not compared with true.
 */
interface Ktx2File {
  isValid(): boolean;
  getFaces(): number;
  getWidth(): number;
  getHeight(): number;
  getLevels(): number;
  getHasAlpha(): boolean | number;
  startTranscoding(): boolean | number;
  getImageTranscodedSizeInBytes(level: number, layer: number, face: number, format: number): number;
  transcodeImage(
    destination: Uint8Array,
    level: number,
    layer: number,
    face: number,
    format: number,
    alphaForOpaqueFormats: number,
    channel0: number,
    channel1: number,
  ): boolean | number;
  close(): void;
  delete(): void;
}
interface BasisTranscoder {
  KTX2File: new (bytes: Uint8Array) => Ktx2File;
}

interface Capabilities {
  astc: boolean;
  bc7: boolean;
  s3tc: boolean;
  etc: boolean;
}
/**
 * Null until a size that can be compressed first needs the answer.
 */
let capabilities: Capabilities | null = null;

/** What the graphics card reads, asked of a context of its own that is given back at once. */
function askCapabilities(): Capabilities {
  const canvas = typeof OffscreenCanvas === 'undefined' ? document.createElement('canvas') : new OffscreenCanvas(1, 1);
  const gl = canvas.getContext('webgl2') as WebGL2RenderingContext | null;
  // All names must be present, so S3TC counts only together with its sRGB part. Without WebGL 2
  // every answer is false, which leads to plain pixels.
  const has = (...names: string[]) => gl !== null && names.every((name) => gl.getExtension(name) !== null);
  const answers = {
    astc: has('WEBGL_compressed_texture_astc'),
    bc7: has('EXT_texture_compression_bptc'),
    s3tc: has('WEBGL_compressed_texture_s3tc', 'WEBGL_compressed_texture_s3tc_srgb'),
    etc: has('WEBGL_compressed_texture_etc'),
  };
  // Browsers allow only a limited number of live contexts, and waiting for garbage collection
  // could cost the page one of its own.
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return answers;
}

export function targetFormat(width: number, height: number, hasAlpha: boolean): TargetFormat {
  // The compressed formats are used only for whole blocks of 4 x 4: 1024 x 1022 becomes plain
  // pixels. This needs no question to the card.
  if (width % 4 !== 0 || height % 4 !== 0) return 'rgba';
  capabilities ??= askCapabilities();
  // The order is the preference, and the first supported format wins. Alpha matters only to the
  // last two families, which have a separate format for opaque images.
  if (capabilities.astc) return 'astc';
  if (capabilities.bc7) return 'bc7';
  if (capabilities.s3tc) return hasAlpha ? 'bc3' : 'bc1';
  if (capabilities.etc) return hasAlpha ? 'etc2' : 'etc2-rgb';
  return 'rgba';
}

/** From the small form of a file to one that the graphics card reads, or to plain pixels where it reads none. */
export async function transcodeKTX2(bytes: Uint8Array): Promise<RawPixels | CompressedPixels> {
  const { KTX2File } = await loadDecoder<BasisTranscoder>('basis');
  const file = new KTX2File(bytes);
  try {
    // transcode is synchronous, so its work is done before finally closes the file. If it became
    // async, it would have to be awaited here.
    return transcode(file);
  } finally {
    file.close();
    file.delete();
  }
}

function transcode(file: Ktx2File): RawPixels | CompressedPixels {
  const [width, height] = [file.getWidth(), file.getHeight()];
  // The transcoder calls anything valid, but finds no size in what is not.
  if (!file.isValid() || width === 0 || height === 0) throw new Error('not a valid KTX2 file');
  if (file.getFaces() > 1) throw new Error("cube maps in KTX2 aren't supported");
  const target = targetFormat(width, height, Boolean(file.getHasAlpha()));
  const format = TRANSCODER_FORMATS[target];
  // Has to succeed before levelData is called for any level.
  if (!file.startTranscoding()) throw new Error("transcoding couldn't start");
  const levelData = (level: number) => {
    // Each level gets an array of its own, sized by the transcoder for the chosen format.
    const data = new Uint8Array(file.getImageTranscodedSizeInBytes(level, 0, 0, format));
    if (!file.transcodeImage(data, level, 0, 0, format, 0, -1, -1)) {
      throw new Error(`level ${level} couldn't be transcoded`);
    }
    return data;
  };
  // Plain pixels carry the first level only, and the smaller ones are not transcoded.
  if (target === 'rgba') return { data: levelData(0), width, height };
  // Asks for one level at least, even if the file reports 0.
  const levels = Array.from({ length: Math.max(1, file.getLevels()) }, (_, level) => levelData(level));
  return { compressed: target, width, height, levels };
}
