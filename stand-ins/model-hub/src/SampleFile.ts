/*
 * Provides model files for download that are large in size but small in memory. filesOf makes one
 * SampleFile per part, and #chunks yields its real content followed by zeros up to the size.
 * Digest and download both draw on #chunks, so they agree unless the model's trouble makes them
 * differ.
 */
import { createHash } from 'node:crypto';
import { Readable } from 'node:stream';
import { setImmediate as nextTurn, setTimeout as delay } from 'node:timers/promises';
import { createTinyModel } from '@vorn/stand-in-tiny-model';
import type { SampleModel } from './sampleModels';

const MB = 1e6;
/**
 * One buffer serves all the padding, so whoever receives a chunk must not write to it.
 */
const ZEROS = Buffer.alloc(MB);

/** Less would be "0 GB" in a catalog. */
const USUAL_SIZE = 60 * MB;
/**
 * At the speed below, 300 MB take 15 seconds.
 */
const SLOW_SIZE = 300 * MB;
const SLOW_BYTES_PER_SECOND = 20 * MB;

/** A file of the hub: a tiny model, and zeros after it. */
export class SampleFile {
  readonly path: string;
  readonly size: number;
  readonly #content: Buffer;
  readonly #trouble: SampleModel['trouble'];
  #digest: Promise<string> | undefined;

  constructor(path: string, content: Buffer, size: number, trouble: SampleModel['trouble']) {
    this.path = path;
    this.size = size;
    this.#content = content;
    this.#trouble = trouble;
  }

  digest(): Promise<string> {
    // The promise is kept, not the result, so calls that overlap share one reading.
    this.#digest ??= this.#readDigest();
    return this.#digest;
  }

  async #readDigest(): Promise<string> {
    const hash = createHash('sha256');
    for (const chunk of this.#chunks()) {
      hash.update(chunk);
      // Lets other requests have their turn between chunks.
      await nextTurn();
    }
    // Only the digest changes, so the bytes sent no longer match it.
    if (this.#trouble === 'damaged') hash.update('damaged');
    return hash.digest('hex');
  }

  /** What is sent when the file is downloaded. */
  send(): Readable {
    return Readable.from(this.#trouble ? this.#sendTroubled() : this.#chunks(), { objectMode: false });
  }

  async *#sendTroubled() {
    for (const chunk of this.#chunks()) {
      yield chunk;
      if (this.#trouble === 'slow') await delay((chunk.length / SLOW_BYTES_PER_SECOND) * 1000);
    }
    // One byte more than size promises.
    if (this.#trouble === 'long') yield Buffer.from('!');
  }

  *#chunks() {
    yield this.#content;
    for (let left = this.size - this.#content.length; left > 0; left -= ZEROS.length) {
      // With 2.5 MB left it yields 1 MB, 1 MB and 0.5 MB.
      yield left < ZEROS.length ? ZEROS.subarray(0, left) : ZEROS;
    }
  }
}

const TEXT = 'Whoever wants to run this has to wait for long. It is a text.\n';

/** The files of a model in one precision, the main one first. */
export function filesOf({ name, parts = 1, trouble }: SampleModel, precision: string): SampleFile[] {
  const says = `Hello from ${name}, a sample in ${precision}.`;
  const contents = trouble === 'text' ? [Buffer.from(TEXT)] : createTinyModel({ says, parts });
  const size = trouble === 'slow' ? SLOW_SIZE : USUAL_SIZE * (precision === 'Q8_0' ? 2 : 1);
  return contents.map((content, index) => {
    // The first of three parts ends in "-00001-of-00003".
    const part = parts > 1 ? `-${fiveDigits(index + 1)}-of-${fiveDigits(parts)}` : '';
    return new SampleFile(`${name}-${precision}${part}.gguf`, content, size / parts, trouble);
  });
}

const fiveDigits = (value: number) => String(value).padStart(5, '0');
