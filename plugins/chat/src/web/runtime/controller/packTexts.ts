// The browser packs by itself, but unpacks nothing at once.
import { inflateSync } from 'three/examples/jsm/libs/fflate.module.js';
import { whenIdle } from './whenIdle';

/** Shorter ones would take as much packed. */
const LONG = 100;
/** So many letters are unpacked together. More would hold the window up. */
const PACK_SIZE = 100_000;
const UNREAD_MS = 10_000;

/** One after the other: all texts of a long chat go unread at the same time. */
let packing = Promise.resolve();

/** Texts that take little room whenever nobody has read them for a while. */
class Pack {
  #texts: string[] | undefined = [];
  #packed: Uint8Array<ArrayBuffer> | undefined;
  #wasRead = true;
  #size = 0;

  constructor() {
    this.#packLater();
  }

  get isFull(): boolean {
    return this.#size >= PACK_SIZE;
  }

  add(text: string): number {
    this.#size += text.length;
    return (this.#texts ??= []).push(text) - 1;
  }

  read(index: number): string {
    this.#wasRead = true;
    if (!this.#texts && this.#packed) {
      this.#texts = JSON.parse(new TextDecoder().decode(inflateSync(this.#packed))) as string[];
      this.#packLater();
    }
    return this.#texts?.[index] ?? '';
  }

  #packLater(): void {
    setTimeout(() => {
      if (this.#wasRead) this.#packLater();
      else packing = packing.then(() => this.#pack());
      this.#wasRead = false;
    }, UNREAD_MS);
  }

  async #pack(): Promise<void> {
    if (!this.#packed) {
      await whenIdle();
      const packed = new Response(JSON.stringify(this.#texts)).body?.pipeThrough(new CompressionStream('deflate-raw'));
      this.#packed = new Uint8Array(await new Response(packed).arrayBuffer());
    }
    this.#texts = undefined;
  }
}

interface TextProperty {
  /** Where the record keeps what its text is read from. */
  place: symbol;
  descriptor: PropertyDescriptor;
}

/** By name. With a function of its own each record would take several times as much. */
const properties = new Map<string, TextProperty>();

function createProperty(name: string): TextProperty {
  const place = Symbol(name);
  function get(this: Record<symbol, { pack: Pack; index: number }>) {
    const text = this[place];
    return text?.pack.read(text.index);
  }
  return { place, descriptor: { get, enumerable: true, configurable: true } };
}

const isLong = (value: unknown): value is string => typeof value === 'string' && value.length >= LONG;

/**
 * Takes over what the agent server has sent and keeps it small, for whoever reads it as it was. Long texts are packed. Of
 * short ones there is one of a kind: each part names its message and its session in texts of its own.
 */
export function packTexts<Value>(sent: Value): Value {
  const shared = new Map<unknown, unknown>();
  let pack: Pack | undefined;

  function packRecord(record: Record<string, unknown>): Record<string, unknown> {
    if (!pack || pack.isFull) pack = new Pack();
    const packed: Record<string, unknown> = {};
    for (const [name, value] of Object.entries(record)) {
      if (isLong(value)) {
        const property = properties.get(name) ?? createProperty(name);
        properties.set(name, property);
        Object.defineProperty(packed, property.place, { value: { pack, index: pack.add(value) } });
        Object.defineProperty(packed, name, property.descriptor);
      } else packed[name] = value;
    }
    return packed;
  }

  function take(value: unknown): unknown {
    if (typeof value === 'string' && !isLong(value)) {
      if (!shared.has(value)) shared.set(value, value);
      return shared.get(value);
    }
    if (typeof value !== 'object' || value === null) return value;
    const record = value as Record<string, unknown>;
    for (const name of Object.keys(record)) record[name] = take(record[name]);
    return !Array.isArray(value) && Object.values(record).some(isLong) ? packRecord(record) : value;
  }
  return take(sent) as Value;
}
