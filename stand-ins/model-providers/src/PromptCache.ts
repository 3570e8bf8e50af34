import { createHash } from 'node:crypto';
import type { RequestBody } from './formats/Format';
import { dataIn } from './pictures';

/** Shorter beginnings are not kept. */
const SMALLEST = 1024;
/** So far before a mark one that is known is looked for. */
const BLOCKS_BEFORE_MARK = 20;

const isFile = (value: unknown) =>
  typeof value === 'string' && value.length > 2000 && !/[^A-Za-z0-9+/=]/.test(dataIn(value) ?? value);

/** Rough, as a count without the model's own word list can only be. Pictures count as little. */
export const countTokens = (body: unknown): number =>
  Math.ceil(JSON.stringify(body, (_key, value: unknown) => (isFile(value) ? '' : value)).length / 4);

const list = (value: unknown): readonly unknown[] =>
  Array.isArray(value) ? value : value === undefined ? [] : [value];

const isMarked = (block: unknown) => typeof block === 'object' && block !== null && 'cache_control' in block;

type Block = { content: unknown; isMarked: boolean };

/** Tools and instructions come before all messages, wherever they stand in the request. */
function blocksOf(body: RequestBody, needsMarks: boolean): Block[] {
  const { tools, system, instructions, systemInstruction, messages, input, contents } = body;
  const before = [tools, system, instructions, systemInstruction].flatMap(list);
  const said = list(messages ?? input ?? contents);
  if (!needsMarks) return [...before, ...said].map((content) => ({ content, isMarked: true }));
  // A mark stands on one block of a message.
  const blocks = (said as { role: string; content: unknown }[]).flatMap(({ role, content }) =>
    list(content).map((block) => ({ content: { role, block }, isMarked: isMarked(block) })),
  );
  return [...before.map((content) => ({ content, isMarked: isMarked(content) })), ...blocks];
}

/** What a provider's cache has of a request: the longest beginning that an earlier one shares with it. */
export class PromptCache {
  /** Beginnings of earlier requests. */
  readonly #known = new Set<string>();

  /** Tokens that are read from the cache, and those that this request writes into it. `needsMarks`: only what is marked is kept. */
  count(
    model: string,
    body: RequestBody,
    { needsMarks }: { needsMarks: boolean },
  ): { cached: number; written: number } {
    const hash = createHash('sha256').update(model);
    let tokens = 0;
    const beginnings = blocksOf(body, needsMarks).map((block) => {
      hash.update(
        JSON.stringify(block.content, (key, value: unknown) => (key === 'cache_control' ? undefined : value)),
      );
      tokens += countTokens(block.content);
      return { key: hash.copy().digest('hex'), tokens, isMarked: block.isMarked };
    });
    const last = beginnings.at(-1);
    if (body.cache_control && last) last.isMarked = true;
    const isNear = (index: number) =>
      beginnings.slice(index, index + BLOCKS_BEFORE_MARK).some((beginning) => beginning.isMarked);
    const cached = beginnings.findLast(({ key }, index) => this.#known.has(key) && isNear(index))?.tokens ?? 0;
    const kept = beginnings.filter((beginning) => beginning.isMarked && beginning.tokens >= SMALLEST);
    for (const { key } of kept) this.#known.add(key);
    return { cached, written: needsMarks ? Math.max(0, (kept.at(-1)?.tokens ?? 0) - cached) : 0 };
  }
}
