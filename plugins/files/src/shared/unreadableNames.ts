/** Letters that aren't UTF-8 are all read as this one, so the path leads to nothing although there is a file. */
export const hasUnreadableName = (path: string): boolean => path.includes('\uFFFD');
