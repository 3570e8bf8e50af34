import type { ViewMessage } from '../guests/messages';

/** Files may lie on a disk that gives no answer. */
const LONGEST_READ_MS = 3000;

/** Tells a page what the person does, in that order, also while files that they have pasted are still being read. */
export function tellInOrder(
  tell: (message: ViewMessage) => void,
): (message: ViewMessage | Promise<ViewMessage>) => void {
  let before: Promise<unknown> = Promise.resolve();
  return (message) => {
    const told = before.then(() => message).then(tell);
    const isRead = message instanceof Promise;
    before = isRead ? Promise.race([told, new Promise((resolve) => setTimeout(resolve, LONGEST_READ_MS))]) : told;
    // A file that cannot be read is not pasted.
    before = before.catch(() => {});
  };
}
