import { i18n } from '@pierre/diffs';
import { WorkerPoolManager } from '@pierre/diffs/worker';
// The build makes the default export, which starts the worker.
// oxlint-disable-next-line import/default
import HighlightWorker from '@pierre/diffs/worker/worker.js?worker';
import '../code/codeColors';

// A patch does not tell how many lines follow its last change.
i18n.set({ messages: { unknownUnmodifiedLines: 'More unmodified lines' } });

let pool: WorkerPoolManager | undefined;

/**
 * The window's two workers that colour the code of all diffs. They start with the first diff and stay: whoever opens the
 * next one finds them, and what they have coloured already.
 */
export function diffPool(codeTheme: string): WorkerPoolManager {
  pool ??= new WorkerPoolManager(
    {
      workerFactory: () => new HighlightWorker(),
      poolSize: 2,
      totalASTLRUCacheSize: 120,
      // Given up too early, long files would be coloured in the window itself.
      workerInitializationTimeout: 60_000,
    },
    {
      theme: codeTheme,
      langs: ['text'],
      preferredHighlighter: 'shiki-js',
      tokenizeMaxLineLength: 1000,
      // Decided here for all views, whatever their own options say.
      lineDiffType: 'none',
    },
  );
  return pool;
}
