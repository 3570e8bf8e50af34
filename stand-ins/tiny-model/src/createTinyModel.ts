/*
 * Builds a working llama model out of nothing but a sentence. The sentence is cut into distinct
 * pieces, these become tokens behind a fixed set, and the weights are then laid out so that each
 * piece leads to the next. A token's place in the list is its number, and the facts, the embedding
 * rows and the output rows all count on that same order. The result is one GGUF file, or several
 * that share the tensors among them.
 */
import { type GgufTensor, type GgufValue, writeGguf } from './GgufWriter';

/**
 * The width of an embedding, and of every matrix in the layer. It must be divisible by `HEADS`.
 */
const WIDTH = 64;
const HEADS = 2;
const CONTEXT = 4096;

export interface TinyModelOptions {
  /** What it answers to everything. */
  says?: string;
  /** Files that it is written in. */
  parts?: number;
}

/**
 * A model of some 300 kB that a real llama.cpp server runs. It knows one sentence: each word's embedding points at the
 * next word, and everything else points at the first one. Answers the contents of its files.
 */
export function createTinyModel({ says = 'This is a tiny local model.', parts = 1 }: TinyModelOptions = {}): Buffer[] {
  const words = wordsOf(says);
  const { tokens, firstWord } = vocabularyWith(words);
  const tensors = tensorsOf(words.length, tokens.length, firstWord);
  const facts = factsOf(tokens);
  if (parts === 1) return [writeGguf(facts, tensors)];
  // There are 12 tensors, so 3 parts get 4 each. With 5 parts it is 3 each, and the fifth holds
  // none.
  const perPart = Math.ceil(tensors.length / parts);
  return Array.from({ length: parts }, (_, index) => {
    const place: Record<string, GgufValue> = {
      'split.no': { kind: 'u16', value: index },
      'split.count': { kind: 'u16', value: parts },
      'split.tensors.count': { kind: 'i32', value: tensors.length },
    };
    const ofPart = tensors.slice(index * perPart, (index + 1) * perPart);
    // The first part alone describes the model. The others hold just their place in the row and
    // their tensors.
    return writeGguf(index === 0 ? { ...facts, ...place } : place, ofPart);
  });
}

/** The sentence in pieces of which no two are the same, or the model would not know how to go on after them. */
function wordsOf(sentence: string): string[] {
  const pieces = sentence
    .trim()
    .split(/\s+/)
    .map((word) => `▁${word}`);
  // The last word gives up its closing mark, so that '▁model.' becomes '▁model' and '.'.
  const last = pieces.pop() ?? '';
  const [, word = '', ending = ''] = /^(.*?)([.!?]?)$/u.exec(last) ?? [];
  const words: string[] = [];
  let waiting = '';
  for (const piece of [...pieces, word, ending].filter(Boolean)) {
    waiting += piece;
    // A piece that is already there is held back and joined to the next one: 'the cat the dog'
    // gives '▁the', '▁cat' and '▁the▁dog'.
    if (words.includes(waiting)) continue;
    words.push(waiting);
    waiting = '';
  }
  // A repeated piece at the very end has no next one to join, so it goes onto the last word: 'no
  // no' becomes the single piece '▁no▁no'.
  return waiting ? [...words.slice(0, -1), `${words.at(-1)}${waiting}`] : words;
}

interface Token {
  text: string;
  score: number;
  type: number;
}

const TOKEN_TYPES = { normal: 1, unknown: 2, control: 3, unused: 5, byte: 6 };

/** Single letters come along, so that every prompt can be read. */
function vocabularyWith(words: readonly string[]): { tokens: Token[]; firstWord: number } {
  const { normal, unknown, control, unused, byte } = TOKEN_TYPES;
  const tokens: Token[] = [
    { text: '<unk>', score: 0, type: unknown },
    { text: '<s>', score: 0, type: control },
    { text: '</s>', score: 0, type: control },
  ];
  // One token for each byte, numbered 3 to 258, for characters that have no token of their own.
  for (let value = 0; value < 256; value++) {
    tokens.push({ text: `<0x${value.toString(16).toUpperCase().padStart(2, '0')}>`, score: 0, type: byte });
  }
  for (const letter of '▁abcdefghijklmnopqrstuvwxyz'.split('')) tokens.push({ text: letter, score: -1, type: normal });
  // With 3 special tokens, 256 bytes and 27 letters before it, this is 286.
  const firstWord = tokens.length;
  for (const text of words) tokens.push({ text, score: -2, type: normal });
  // Fills up to a multiple of 32: 286 and the 7 pieces of the default sentence make 293, so 27 are
  // added. The number in the name keeps the texts distinct.
  while (tokens.length % 32 > 0) tokens.push({ text: `<unused${tokens.length}>`, score: 0, type: unused });
  return { tokens, firstWord };
}

/**
 * The three token lists run in parallel, by token number. The ids for beginning, end and unknown
 * (1, 2 and 0) are the places of the first three tokens in `vocabularyWith`, and have to move with
 * them.
 */
function factsOf(tokens: readonly Token[]): Record<string, GgufValue> {
  const number = (value: number): GgufValue => ({ kind: 'u32', value });
  const text = (value: string): GgufValue => ({ kind: 'text', value });
  return {
    'general.architecture': text('llama'),
    'general.name': text('tiny'),
    'general.file_type': number(0),
    'llama.context_length': number(CONTEXT),
    'llama.embedding_length': number(WIDTH),
    'llama.block_count': number(1),
    'llama.feed_forward_length': number(WIDTH),
    'llama.attention.head_count': number(HEADS),
    'llama.attention.head_count_kv': number(HEADS),
    'llama.rope.dimension_count': number(WIDTH / HEADS),
    'llama.attention.layer_norm_rms_epsilon': { kind: 'f32', value: 1e-5 },
    'llama.vocab_size': number(tokens.length),
    'tokenizer.ggml.model': text('llama'),
    'tokenizer.ggml.tokens': { kind: 'list', of: 'text', value: tokens.map((token) => token.text) },
    'tokenizer.ggml.scores': { kind: 'list', of: 'f32', value: tokens.map((token) => token.score) },
    'tokenizer.ggml.token_type': { kind: 'list', of: 'i32', value: tokens.map((token) => token.type) },
    'tokenizer.ggml.bos_token_id': number(1),
    'tokenizer.ggml.eos_token_id': number(2),
    'tokenizer.ggml.unknown_token_id': number(0),
    'tokenizer.chat_template': text(
      "{% for m in messages %}{{ m['role'] }}: {{ m['content'] }}\n{% endfor %}assistant:",
    ),
  };
}

/** One layer that does nothing, between an embedding and an output that know the sentence. */
function tensorsOf(wordCount: number, tokenCount: number, firstWord: number): GgufTensor[] {
  const random = signs();
  // Vectors of 1 and -1 give 64 when multiplied with themselves, and as a rule far less with one
  // another. That is how the output recognizes which one it sees.
  const start = Array.from({ length: WIDTH }, random);
  const words = Array.from({ length: wordCount }, () => Array.from({ length: WIDTH }, random));
  // Values stay zero unless they are set. The matrices of the layer are left that way, so
  // attention and feed-forward add nothing to the embedding.
  const tensor = (name: string, ...shape: number[]): GgufTensor => ({
    name: `${name}.weight`,
    shape,
    values: new Float32Array(shape.reduce((size, length) => size * length, 1)),
  });
  // Ones, because a vector of 1 and -1 already has a root mean square of 1 and passes through
  // practically unchanged.
  const norm = (name: string): GgufTensor => ({ ...tensor(name, WIDTH), values: new Float32Array(WIDTH).fill(1) });

  const embedding = tensor('token_embd', WIDTH, tokenCount);
  for (let token = 0; token < tokenCount; token++) {
    // Tokens before the first word and after the last one find nothing in `words`, and so get
    // `start`.
    embedding.values.set(words[token - firstWord] ?? start, token * WIDTH);
  }
  const output = tensor('output', WIDTH, tokenCount);
  // The output is shifted by one against the embedding: the row of a piece holds the vector of
  // what comes before it. With 7 pieces from 286 on, `start` goes to 286, the first word's vector
  // to 287, and the last word's to token 2, which ends the answer. All other rows stay zero.
  [start, ...words].forEach((after, index) => {
    const endOfText = 2;
    output.values.set(after, (index < wordCount ? firstWord + index : endOfText) * WIDTH);
  });
  return [
    embedding,
    norm('output_norm'),
    output,
    norm('blk.0.attn_norm'),
    ...['attn_q', 'attn_k', 'attn_v', 'attn_output'].map((name) => tensor(`blk.0.${name}`, WIDTH, WIDTH)),
    norm('blk.0.ffn_norm'),
    ...['ffn_gate', 'ffn_up', 'ffn_down'].map((name) => tensor(`blk.0.${name}`, WIDTH, WIDTH)),
  ];
}

/** The same row of 1 and -1 each time, so that a model's file never changes. */
function signs(): () => number {
  let seed = 7;
  return () => {
    // `imul` keeps the product within 32 bits, and the shift makes the sum an unsigned number
    // again.
    seed = (Math.imul(seed, 1_103_515_245) + 12_345) >>> 0;
    // Takes a bit from the middle, since the lowest bits of such a generator repeat after a few
    // steps.
    return seed & 0x10000 ? 1 : -1;
  };
}
