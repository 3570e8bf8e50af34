/*
 * Counts the results of a finished run and prints them when the process exits, after the time
 * taken if a start time was given.
 */
import type { Reporter, TestModule } from 'vitest/node';

/** Ends a run with the one line that CI reads: "N passed, N failed". */
export default class ClosingLine implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]) {
    const count = { passed: 0, failed: 0, skipped: 0, pending: 0 };
    for (const module of modules) {
      // A module that fails outside its tests, such as while loading, may have none to count, so
      // it adds a failure itself.
      if (module.errors().length > 0) count.failed++;
      for (const test of module.children.allTests()) count[test.result().state]++;
    }
    const skipped = count.skipped > 0 ? `, ${count.skipped} skipped` : '';
    const since = Number(process.env.VORN_TESTS_SINCE ?? 0);
    process.on('exit', () => {
      if (since) console.log(`All checks took ${Math.round((Date.now() - since) / 1000)} s.`);
      console.log(`${count.passed} passed, ${count.failed} failed${skipped}`);
    });
  }
}
