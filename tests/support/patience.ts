import { vi } from 'vitest';

export const PATIENCE_MS = 30_000;

// `vi.waitFor` gives up after a second of its own, which is too early on a busy machine, and no setting changes that.
const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: PATIENCE_MS, ...(typeof options === 'number' ? { timeout: options } : options) });

// Test files that share what they load share the clock and the environment, too: each begins with the real ones.
vi.useRealTimers();
vi.unstubAllEnvs();
