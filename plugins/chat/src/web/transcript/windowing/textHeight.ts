import type { ThreadMessage } from '@assistant-ui/react';
import { linesHeight } from '../../parts/code/linesHeight';
import { threadMessageText } from '../../runtime/messages/messageContent';

type Message = Pick<ThreadMessage, 'id' | 'content'>;

/** What a message takes besides its words. */
const EDGE = 40;

/** About how high a message is, by the length of its text. */
export function textHeight(message: Message | undefined): number {
  return message ? EDGE + linesHeight(threadMessageText(message)) : 0;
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
