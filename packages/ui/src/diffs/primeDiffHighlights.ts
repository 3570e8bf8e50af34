import type { FileDiffMetadata } from '@pierre/diffs';
import { diffPool } from './diffPool';

/** Colours diffs in the background, so that whoever opens one finds it done. Each needs its `cacheKey`. */
export function primeDiffHighlights(diffs: readonly FileDiffMetadata[], codeTheme: string): void {
  const pool = diffPool(codeTheme);
  for (const diff of diffs) {
    pool.primeDiffHighlightCache(diff).catch(() => {
      // Its view colours it then.
    });
  }
}
