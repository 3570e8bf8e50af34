/** Linux's names for "these too" and "these alone", and room for a set of signals. */
const SIG_BLOCK = 0;
const SIG_SETMASK = 2;
const SIGNAL_SET_BYTES = 128;

/** Without what calls the system's own functions, or where it isn't needed, signals are not held. */
const loadKoffi = () => (process.platform === 'linux' ? import('koffi').catch(() => undefined) : undefined);

/**
 * Answers what runs a function while this thread takes no signals. A thread that is made meanwhile never takes any: the
 * system gives the program's signals to others.
 */
export async function prepareToHoldSignals(): Promise<<Result>(run: () => Result) => Result> {
  const { default: koffi } = (await loadKoffi()) ?? {};
  const setMask = koffi?.load(null).func('int pthread_sigmask(int how, const void *set, void *before)');
  if (!setMask) return (run) => run();
  const all = Buffer.alloc(SIGNAL_SET_BYTES, 0xff);
  return (run) => {
    const before = Buffer.alloc(SIGNAL_SET_BYTES);
    setMask(SIG_BLOCK, all, before);
    try {
      return run();
    } finally {
      setMask(SIG_SETMASK, before, null);
    }
  };
}
