import { rmSync } from 'node:fs';
import { vi } from 'vitest';

/** Removes a data folder once the browser has ended too, which writes there a little longer than the program. */
export const removeFolder = (path: string): Promise<void> =>
  vi.waitFor(() => rmSync(path, { recursive: true, force: true }));
