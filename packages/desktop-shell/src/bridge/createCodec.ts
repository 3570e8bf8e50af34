export interface Codec {
  encode(value: unknown): string | Uint8Array<ArrayBuffer>;
  /** `buffers` gets those that the value holds: whoever passes it on need not copy them once more. */
  decode(message: string | ArrayBuffer | Uint8Array, buffers?: ArrayBuffer[]): unknown;
}

/**
 * Turns values into messages and back, with all that structured cloning keeps and JSON loses: absent values, dates,
 * bytes, maps, sets. The page gets this function as text, so it refers to nothing outside itself.
 *
 * A message is JSON. What JSON lacks stands in it as `{"$": kind, value}`, and then the text begins with `!`. Bytes
 * follow the text of a binary message, which begins with the text's length. So does a long text, such as a picture's: the
 * browser needs ten times as long for it in JSON.
 */
export function createCodec(): Codec {
  const LONG_TEXT = 100_000;
  type Marked = { $: string; value?: unknown; end?: number };
  const BYTE_TYPES: Record<string, (bytes: ArrayBuffer) => unknown> = {
    ArrayBuffer: (bytes) => bytes,
    DataView: (bytes) => new DataView(bytes),
    Uint8Array: (bytes) => new Uint8Array(bytes),
    Uint8ClampedArray: (bytes) => new Uint8ClampedArray(bytes),
    Int8Array: (bytes) => new Int8Array(bytes),
    Uint16Array: (bytes) => new Uint16Array(bytes),
    Int16Array: (bytes) => new Int16Array(bytes),
    Uint32Array: (bytes) => new Uint32Array(bytes),
    Int32Array: (bytes) => new Int32Array(bytes),
    Float32Array: (bytes) => new Float32Array(bytes),
    Float64Array: (bytes) => new Float64Array(bytes),
    BigInt64Array: (bytes) => new BigInt64Array(bytes),
    BigUint64Array: (bytes) => new BigUint64Array(bytes),
    text: (bytes) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes),
  };
  const kindOf = (value: object) => Object.prototype.toString.call(value).slice(8, -1);

  function encode(value: unknown) {
    const bytes: Uint8Array[] = [];
    let length = 0;
    let isMarked = false;

    const mark = (kind: string, content?: unknown): Marked => {
      isMarked = true;
      return { $: kind, value: content };
    };
    const packBytes = (kind: string, part: Uint8Array) => {
      bytes.push(part);
      length += part.length;
      return { ...mark(kind), end: length };
    };
    const packText = (text: string) => {
      // Most long texts have no letter that takes more than a byte.
      for (const size of [text.length, text.length * 3]) {
        const room = new Uint8Array(size);
        const { read, written } = new TextEncoder().encodeInto(text, room);
        if (read === text.length) return packBytes('text', room.subarray(0, written));
      }
      return text;
    };
    const packObject = (object: object): unknown => {
      const kind = kindOf(object);
      if (kind === 'Date') return mark('date', (object as Date).getTime());
      if (kind === 'Map') return mark('map', pack([...(object as Map<unknown, unknown>)]));
      if (kind === 'Set') return mark('set', pack([...(object as Set<unknown>)]));
      if (kind === 'Error') {
        const { name, message, stack } = object as Error;
        return mark('error', { name, message, stack });
      }
      if (kind in BYTE_TYPES) {
        const view = ArrayBuffer.isView(object) ? object : new Uint8Array(object as ArrayBuffer);
        return packBytes(kind, new Uint8Array(view.buffer, view.byteOffset, view.byteLength));
      }
      const record = packParts(object as Record<string, unknown>);
      return '$' in object ? mark('record', record) : record;
    };
    /** The object itself, unless something in it has to be marked. */
    const packParts = (object: Record<string, unknown>) => {
      let copy: Record<string, unknown> | undefined;
      for (const key of Object.keys(object)) {
        const packed = pack(object[key]);
        if (packed === object[key]) continue;
        copy ??= (Array.isArray(object) ? object.slice() : Object.fromEntries(Object.entries(object))) as typeof object;
        copy[key] = packed;
      }
      return copy ?? object;
    };
    const pack = (part: unknown): unknown => {
      switch (typeof part) {
        case 'string':
          // Bytes would lose half a character.
          return part.length > LONG_TEXT && !/\p{Surrogate}/u.test(part) ? packText(part) : part;
        case 'boolean':
          return part;
        case 'number':
          return Number.isFinite(part) ? part : mark('number', String(part));
        case 'bigint':
          return mark('bigint', String(part));
        case 'undefined':
          return mark('absent');
        case 'object':
          return part === null ? null : packObject(part);
        default:
          throw new TypeError(`A ${typeof part} cannot be sent.`);
      }
    };

    const packed = pack(value);
    const text = (isMarked ? '!' : '') + JSON.stringify(packed);
    if (bytes.length === 0) return text;
    const head = new TextEncoder().encode(text);
    const message = new Uint8Array(4 + head.length + length);
    new DataView(message.buffer).setUint32(0, head.length);
    message.set(head, 4);
    let position = 4 + head.length;
    for (const part of bytes) {
      message.set(part, position);
      position += part.length;
    }
    return message;
  }

  function decode(message: string | ArrayBuffer | Uint8Array, buffers: ArrayBuffer[] = []) {
    if (typeof message === 'string') {
      return message.startsWith('!')
        ? unpack(JSON.parse(message.slice(1)), new Uint8Array(), buffers)
        : JSON.parse(message);
    }
    const bytes = message instanceof Uint8Array ? message : new Uint8Array(message);
    const start = 4 + new DataView(bytes.buffer, bytes.byteOffset).getUint32(0);
    return unpack(JSON.parse(new TextDecoder().decode(bytes.subarray(5, start))), bytes.subarray(start), buffers);
  }

  function unpack(packed: unknown, bytes: Uint8Array, buffers: ArrayBuffer[]): unknown {
    let position = 0;
    const unpackMarked = ({ $: kind, value, end = 0 }: Marked): unknown => {
      const bytesOf = BYTE_TYPES[kind];
      if (bytesOf) {
        const start = position;
        position = end;
        // A copy: the parts of a message begin where they like, but numbers need their alignment.
        const { buffer } = new Uint8Array(bytes.subarray(start, end));
        if (kind !== 'text') buffers.push(buffer);
        return bytesOf(buffer);
      }
      switch (kind) {
        case 'absent':
          return undefined;
        case 'number':
          return Number(value);
        case 'bigint':
          return BigInt(value as string);
        case 'date':
          return new Date(value === null ? Number.NaN : (value as number));
        case 'map':
          return new Map(walk(value) as [unknown, unknown][]);
        case 'set':
          return new Set(walk(value) as unknown[]);
        case 'error':
          return Object.assign(new Error(), value);
        default:
          return walkParts(value as object);
      }
    };
    const walkParts = (object: object) => {
      const parts = object as Record<string, unknown>;
      for (const key of Object.keys(parts)) parts[key] = walk(parts[key]);
      return parts;
    };
    const walk = (part: unknown): unknown => {
      if (typeof part !== 'object' || part === null) return part;
      return '$' in part ? unpackMarked(part as Marked) : walkParts(part);
    };
    return walk(packed);
  }

  return { encode, decode };
}
