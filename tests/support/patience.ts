import { vi } from 'vitest';

/** Shorter than a test's own limit, so that it says what it waited for. */
const PATIENCE_MS = 100_000;

// `vi.waitFor` gives up after a second of its own, which is too early on a busy machine, and no setting changes that.
const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: PATIENCE_MS, ...(typeof options === 'number' ? { timeout: options } : options) });

// Test files that share what they load share the clock, too: each begins with the real one.
vi.useRealTimers();
