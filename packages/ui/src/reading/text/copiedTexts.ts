const KEPT_MS = 5 * 60_000;

interface CopiedText {
  hash: number;
  copiedAt: number;
  surface: string;
}

/** Newest last. */
let copied: CopiedText[] = [];

/** 32-bit FNV-1a. Spacing does not count: a program in between may have changed it. */
function hashOf(text: string): number {
  const folded = text.replace(/\s+/g, ' ').trim();
  let hash = 2_166_136_261;
  for (let index = 0; index < folded.length; index++) {
    hash = Math.imul(hash ^ folded.charCodeAt(index), 16_777_619);
  }
  return hash >>> 0;
}

const recent = (now: number) => copied.filter(({ copiedAt }) => now - copiedAt < KEPT_MS);

/** Remembers for five minutes, in this window, that a text was copied while reading. `surface` says what was read. */
export function noteCopiedText(text: string, surface: string, now = Date.now()): void {
  if (text.trim() !== '') copied = [...recent(now), { hash: hashOf(text), copiedAt: now, surface }];
}

/** When and where a text was last copied while reading, or null. */
export function findCopiedText(text: string, now = Date.now()): { secondsSinceCopy: number; surface: string } | null {
  copied = recent(now);
  const hash = hashOf(text);
  const found = copied.findLast((entry) => entry.hash === hash);
  return found ? { secondsSinceCopy: Math.round((now - found.copiedAt) / 1000), surface: found.surface } : null;
}
