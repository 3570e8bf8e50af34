/** Linux's name for how much free memory at the end of a heap is too much, and our answer. */
const M_TRIM_THRESHOLD = -1;
const FREE_BYTES = 128 * 1024;

/**
 * Linux's C library keeps what the program has freed: after a start with large files that is up to 10 MB. This gives it back
 * to the system, from now on always. Other libraries do so by themselves.
 */
export async function returnFreeMemory(): Promise<void> {
  if (process.platform !== 'linux') return;
  try {
    const { default: koffi } = await import('koffi');
    const library = koffi.load(null);
    library.func('int mallopt(int parameter, int value)')(M_TRIM_THRESHOLD, FREE_BYTES);
    library.func('int malloc_trim(size_t pad)')(0);
  } catch {
    // Another C library, or none that can be called: the program takes a little more.
  }
}
