// Some servers leave the thoughts of their model in its text, between tags.
import type { ModelChunk, ProviderMetadata } from './model';

const BEGIN = '<think>';
const END = '</think>';

/** What came so goes back so: a chat's next request is to begin as the last one did. */
const TAGGED: ProviderMetadata = { tagged: true };
export const isTagged = (metadata: ProviderMetadata | undefined): boolean => metadata?.['tagged'] === true;
export const withTags = (thoughts: string): string => `${BEGIN}\n${thoughts}${END}\n\n`;

type Chunks = Generator<ModelChunk>;

/** Only what stands before an answer are thoughts. Further on the model speaks of the tags. */
export async function* untagThoughts(chunks: AsyncIterable<ModelChunk>): AsyncGenerator<ModelChunk> {
  let text = readText();
  for await (const chunk of chunks) {
    if (chunk.type === 'text') {
      yield* text.take(chunk.text);
      continue;
    }
    if (chunk.type === 'end' && chunk.of === 'text') {
      yield* text.end();
      text = readText();
    }
    yield chunk;
  }
}

function readText() {
  /** Has come, and may be a part of a tag or of the blanks around one. */
  let held = '';
  let hasThoughts = false;
  let said: string[] = [];
  let take = begin;

  function* begin(piece: string): Chunks {
    held += piece;
    const begun = held.trimStart();
    if (begun.length < BEGIN.length && BEGIN.startsWith(begun)) return;
    const isThought = begun.startsWith(BEGIN);
    yield* goOn(isThought ? think : answer, isThought ? begun.slice(BEGIN.length) : held);
  }

  function* think(piece: string): Chunks {
    held += piece;
    if (!hasThoughts) held = held.trimStart();
    const end = held.indexOf(END);
    const thoughts = held.slice(0, end < 0 ? beginOfTag(held) : end);
    hasThoughts ||= thoughts !== '';
    if (thoughts !== '') yield { type: 'reasoning', text: thoughts };
    held = held.slice(thoughts.length);
    if (end < 0) return;
    if (hasThoughts) yield { type: 'end', of: 'reasoning', metadata: TAGGED };
    yield* goOn(pause, held.slice(END.length));
  }

  function* pause(piece: string): Chunks {
    const rest = piece.trimStart();
    if (rest !== '') yield* goOn(pass, rest);
  }

  /** Where the server itself has begun the thoughts, only their end tells what they were. */
  function* answer(piece: string): Chunks {
    const around = `${said.slice(-END.length).join('')}${piece}`;
    said.push(piece);
    if (!around.includes(END)) return yield* pass(piece);
    const whole = said.join('');
    said = [];
    const thoughts = whole.slice(0, whole.indexOf(END));
    if (!areThoughts(thoughts)) return yield* goOn(pass, piece);
    yield { type: 'end', of: 'text', thoughts, metadata: TAGGED };
    return yield* goOn(pause, whole.slice(thoughts.length + END.length));
  }

  function* pass(piece: string): Chunks {
    yield { type: 'text', text: piece };
  }

  function goOn(next: typeof take, rest: string): Chunks {
    take = next;
    held = '';
    return next(rest);
  }

  return {
    take: (piece: string) => take(piece),
    *end(): Chunks {
      if (take === begin && held !== '') yield { type: 'text', text: held };
      if (take !== think) return;
      if (held !== '') yield { type: 'reasoning', text: held };
      yield { type: 'end', of: 'reasoning', metadata: TAGGED };
    },
  };
}

/** The tag stands on a line of its own, and not in code that the answer shows. */
const areThoughts = (text: string) =>
  /(^|\n)[ \t]*$/.test(text) && !text.includes(BEGIN) && text.split('```').length % 2 === 1;

/** Where the closing tag may have begun, at the end of what has come so far. */
function beginOfTag(text: string): number {
  const at = text.lastIndexOf('<');
  return at >= 0 && END.startsWith(text.slice(at)) ? at : text.length;
}
