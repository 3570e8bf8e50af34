/** How the kinds of values are numbered in a GGUF file. */
const KINDS = { u16: 2, u32: 4, i32: 5, f32: 6, text: 8, list: 9 } as const;

/**
 * `kind` decides how many bytes a value takes and which values fit: 70000 as a u16 makes the write
 * throw instead of wrapping round.
 */
type Scalar = { kind: 'u16' | 'u32' | 'i32' | 'f32'; value: number } | { kind: 'text'; value: string };
export type GgufValue =
  | Scalar
  | { kind: 'list'; of: 'i32' | 'f32'; value: number[] }
  | { kind: 'list'; of: 'text'; value: string[] };

/**
 * `shape` names first the length whose neighbours lie side by side in `values`, and its product
 * has to equal the number of values. Nothing here checks that.
 */
export interface GgufTensor {
  name: string;
  shape: number[];
  values: Float32Array;
}

/**
 * The alignment that GGUF readers assume when the facts hold no `general.alignment`.
 */
const ALIGNMENT = 32;
/**
 * The outer remainder matters for sizes that already fit: 40 needs 24 more bytes, while 64 needs 0
 * and not 32.
 */
const padding = (size: number) => (ALIGNMENT - (size % ALIGNMENT)) % ALIGNMENT;

/** Collects the bytes of a file, all numbers with the lowest byte first. */
class Bytes {
  readonly chunks: Buffer[] = [];
  size = 0;

  put(bytes: Buffer): void {
    this.chunks.push(bytes);
    this.size += bytes.length;
  }

  number(size: number, write: (bytes: Buffer) => void): void {
    const bytes = Buffer.alloc(size);
    write(bytes);
    this.put(bytes);
  }

  u32 = (value: number) => this.number(4, (bytes) => bytes.writeUInt32LE(value));
  u64 = (value: number) => this.number(8, (bytes) => bytes.writeBigUInt64LE(BigInt(value)));

  /**
   * The length counts bytes, not characters: '▁a' has two characters but is written with the
   * length 4.
   */
  text(value: string): void {
    const bytes = Buffer.from(value);
    this.u64(bytes.length);
    this.put(bytes);
  }

  scalar({ kind, value }: Scalar): void {
    if (kind === 'text') this.text(value);
    else if (kind === 'u16') this.number(2, (bytes) => bytes.writeUInt16LE(value));
    else if (kind === 'u32') this.u32(value);
    else if (kind === 'i32') this.number(4, (bytes) => bytes.writeInt32LE(value));
    else this.number(4, (bytes) => bytes.writeFloatLE(value));
  }

  align(): void {
    this.put(Buffer.alloc(padding(this.size)));
  }
}

/** The bytes of a GGUF file with these facts and tensors. */
export function writeGguf(facts: Readonly<Record<string, GgufValue>>, tensors: readonly GgufTensor[]): Buffer {
  const file = new Bytes();
  file.put(Buffer.from('GGUF'));
  file.u32(3);
  file.u64(tensors.length);
  file.u64(Object.keys(facts).length);
  for (const [name, fact] of Object.entries(facts)) {
    file.text(name);
    file.u32(KINDS[fact.kind]);
    if (fact.kind !== 'list') {
      file.scalar(fact);
      continue;
    }
    file.u32(KINDS[fact.of]);
    file.u64(fact.value.length);
    for (const value of fact.value) file.scalar({ kind: fact.of, value } as Scalar);
  }
  // Offsets count from the start of the tensor data, not of the file, and have to foresee the
  // padding that `align` adds below. After a tensor of 100 bytes the next one starts at 128.
  let offset = 0;
  for (const { name, shape, values } of tensors) {
    file.text(name);
    file.u32(shape.length);
    for (const length of shape) file.u64(length);
    file.u32(0);
    file.u64(offset);
    offset += values.byteLength + padding(values.byteLength);
  }
  file.align();
  for (const { values } of tensors) {
    // A view of just this array's bytes, since its buffer may be larger. The floats go out in the
    // machine's own byte order, so this needs one that puts the lowest byte first.
    file.put(Buffer.from(values.buffer, values.byteOffset, values.byteLength));
    file.align();
  }
  return Buffer.concat(file.chunks);
}
