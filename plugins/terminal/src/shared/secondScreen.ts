// Full-screen programs draw on a second screen, which is gone when they leave it. They draw a lot, and much of it once.

const ENTER = '\x1b[?1049h';
const LEAVE = '\x1b[?1049l';

/** As much of its output as is kept of a long one. */
export const SECOND_SCREEN_LENGTH = 64 * 1024;

export const isOnSecondScreen = (output: string): boolean => output.lastIndexOf(ENTER) > output.lastIndexOf(LEAVE);

/** Whether a program may have drawn parts of its screen before the output that is kept. */
export const mayLackParts = (output: string): boolean =>
  isOnSecondScreen(output) && output.length - output.lastIndexOf(ENTER) > SECOND_SCREEN_LENGTH;
