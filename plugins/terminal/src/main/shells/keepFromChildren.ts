/** The systems' names for "from now on", and for "closed where another program begins". */
const F_SETFD = 2;
const FD_CLOEXEC = 1;

/**
 * Answers what keeps an open file from the programs that start later. Whoever has inherited a terminal could read along, and
 * what runs there would outlive this program: the system ends it once nobody holds the terminal.
 */
export async function prepareToKeepFromChildren(): Promise<(descriptor: number) => void> {
  // Windows passes on only what is meant to be.
  const koffi = process.platform === 'win32' ? undefined : await import('koffi').catch(() => undefined);
  const fcntl = koffi?.default.load(null).func('int fcntl(int descriptor, int command, ...)');
  return (descriptor) => void fcntl?.(descriptor, F_SETFD, 'int', FD_CLOEXEC);
}
