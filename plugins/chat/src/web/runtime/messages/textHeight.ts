import type { ThreadMessage } from '@assistant-ui/react';
import { textOfMessage } from './DistantMessage';

type Message = Pick<ThreadMessage, 'id' | 'content'>;

const LINE = { letters: 90, height: 21 };
/** What a message takes besides its words. */
const EDGE = 40;

/** About how high a text is, by its length. The shortest takes a line: without a height it would count as folded. */
export function linesHeight(text: string): number {
  const breaks = text.match(/\n/g)?.length ?? 0;
  return (breaks + Math.ceil(text.length / LINE.letters)) * LINE.height;
}

/** About how high a message is, by the length of its text. */
export function textHeight(message: Message | undefined): number {
  return message ? EDGE + linesHeight(textOfMessage(message)) : 0;
}

/** The newest messages that surely fill a height. A chat opens with them. */
export function lastToFill(messages: readonly Message[], height: number): string[] {
  let filled = 0;
  const first = messages.findLastIndex((message) => {
    filled += textHeight(message);
    return filled >= height;
  });
  return messages.slice(Math.max(0, first)).map(({ id }) => id);
}
