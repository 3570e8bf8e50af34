import type { ThreadMessage } from '@assistant-ui/react';
import { threadMessageText } from '../../actions/messageContent';

const LINE = { letters: 90, height: 21 };
/** What a message takes besides its words. */
const EDGE = 40;

/** The newest messages that surely fill a height, by the length of their texts. A chat opens with them. */
export function lastToFill(messages: readonly Pick<ThreadMessage, 'id' | 'content'>[], height: number): string[] {
  let filled = 0;
  const first = messages.findLastIndex((message) => {
    filled += EDGE + Math.floor(threadMessageText(message).length / LINE.letters) * LINE.height;
    return filled >= height;
  });
  return messages.slice(Math.max(0, first)).map(({ id }) => id);
}
