/** The version that the desktop program expects of its agent. */
export const version = '7.8.40';
