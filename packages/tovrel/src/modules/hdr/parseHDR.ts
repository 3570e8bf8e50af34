/*
 * Decodes a Radiance file from bytes to RGBA floats. readSize takes the header and checks the
 * claimed size, then parseHDR unpacks the rows into a byte buffer and scales each pixel by its
 * exponent. A single ByteReader is passed along, and its position carries the progress from step
 * to step, so header, rows and channels must be read in file order.
 */
import type { RawPixels } from '../../core/materials';

/** No encoding makes more of a byte than this: a file that claims more is broken, and its size is not believed. */
const MOST_PIXELS_PER_BYTE = 16;
const LINE_FEED = 10;

/** Reads bytes from the front and stops at their end. */
class ByteReader {
  /**
   * Stays between 0 and the length of the data. parseHDR also reads and moves it directly.
   */
  at = 0;
  constructor(readonly bytes: Uint8Array) {}

  get isAtEnd(): boolean {
    return this.at >= this.bytes.length;
  }
  next(): number {
    if (this.isAtEnd) throw new Error('parseHDR: the data ends inside a scanline');
    const byte = this.bytes[this.at]!;
    this.at += 1;
    return byte;
  }
  line(): string {
    const found = this.bytes.indexOf(LINE_FEED, this.at);
    const end = found === -1 ? this.bytes.length : found;
    // Every byte becomes an argument of the call, and a very long line would exceed what engines
    // accept, hence the cut at 1000. The position still moves past the whole line.
    const text = String.fromCharCode(...this.bytes.subarray(this.at, Math.min(end, this.at + 1000)));
    this.at = Math.min(end + 1, this.bytes.length);
    return text;
  }
}

function readSize(reader: ByteReader): { width: number; height: number } {
  if (!reader.line().startsWith('#?')) throw new Error("parseHDR: not a Radiance .hdr file (no '#?' signature)");
  for (let line = reader.line(); line !== ''; line = reader.line()) {
    // A line that uses up the data cannot be followed by the blank one. Without this test, line()
    // would return an empty string at the end and pass for the close of the header.
    if (reader.isAtEnd) throw new Error('parseHDR: the header never ends');
    const format = line.startsWith('FORMAT=') ? line.slice('FORMAT='.length) : null;
    if (format !== null && format !== '32-bit_rle_rgbe') {
      throw new Error(`parseHDR: format '${format}' isn't supported - expected 32-bit_rle_rgbe`);
    }
  }
  const size = /^-Y (\d+) \+X (\d+)$/.exec(reader.line());
  if (!size) throw new Error('parseHDR: only top-to-bottom, left-to-right images (-Y h +X w) are supported');
  const [height, width] = [Number(size[1]), Number(size[2])];
  const left = reader.bytes.length - reader.at;
  // Checked before any buffer is allocated. With 100 bytes left, at most 1600 pixels are believed.
  if (width * height > left * MOST_PIXELS_PER_BYTE) {
    throw new Error(`parseHDR: ${left} bytes can't hold the ${width} x ${height} pixels that the file claims`);
  }
  return { width, height };
}

/** The four channels of a row one after the other, each in runs and plain pieces. */
function readEncodedRow(reader: ByteReader, row: Uint8Array, width: number): void {
  for (let channel = 0; channel < 4; channel++) {
    // x has no step here because the inner loop advances it.
    for (let x = 0; x < width;) {
      // Above 128 it is a run, otherwise a plain piece: 131, 7 gives three sevens, while 3, 7, 8,
      // 9 gives those three bytes.
      const count = reader.next();
      const isRun = count > 128;
      const length = isRun ? count - 128 : count;
      const value = isRun ? reader.next() : 0;
      // Only a count of 0 ends up here, since the smallest run is 129. It would not advance the
      // row.
      if (length === 0) throw new Error('parseHDR: the data ends inside a scanline');
      for (let i = 0; i < length; i++, x++) {
        const byte = isRun ? value : reader.next();
        // Whatever goes beyond the row is dropped, yet a plain piece is still read to its end.
        if (x < width) row[x * 4 + channel] = byte;
      }
    }
  }
}

/** The pixels of a Radiance file: bright light in floats. */
export function parseHDR(data: Uint8Array | ArrayBuffer): RawPixels {
  const reader = new ByteReader(data instanceof Uint8Array ? data : new Uint8Array(data));
  const { width, height } = readSize(reader);
  const { bytes } = reader;
  const rgbe = new Uint8Array(width * height * 4);
  // The width is stored in two bytes of which the first is below 128, so 127 * 256 + 255 = 32767
  // is the largest that fits.
  const canBeEncoded = width >= 8 && width <= 32767;
  for (let y = 0; y < height; y++) {
    const { at } = reader;
    const start = y * width * 4;
    if (!canBeEncoded || bytes[at] !== 2 || bytes[at + 1] !== 2 || !(bytes[at + 2]! < 128)) {
      // The first row without a marker ends the loop, and all that remains is copied as flat
      // pixels. If the file is too short, the rest stays 0 and comes out black.
      rgbe.set(bytes.subarray(at, at + rgbe.length - start), start);
      break;
    }
    // If the fourth byte is missing, the sum is NaN, which differs from any width, so this throws
    // too.
    if (bytes[at + 2]! * 256 + bytes[at + 3]! !== width) throw new Error('parseHDR: a scanline has the wrong width');
    reader.at += 4;
    readEncodedRow(reader, rgbe.subarray(start, start + width * 4), width);
  }
  const pixels = new Float32Array(width * height * 4);
  for (let i = 0; i < pixels.length; i += 4) {
    const exponent = rgbe[i + 3]!;
    // Exponent 136 leaves the bytes as they are and each step up doubles them: 128 with exponent
    // 137 becomes 256. Exponent 0 means black.
    const scale = exponent === 0 ? 0 : 2 ** (exponent - 136);
    for (let k = 0; k < 3; k++) pixels[i + k] = rgbe[i + k]! * scale;
    pixels[i + 3] = 1;
  }
  return { data: pixels, width, height };
}
