import { expect, test, vi } from 'vitest';

vi.mock('node:path', async (importActual) => {
  const { win32 } = await importActual<typeof import('node:path')>();
  return { ...win32, default: win32 };
});

test('backslashes divide the parts of a path on Windows, so none leads out of the folder', async () => {
  const { checkRelativePath } = await import('./entryPaths');
  for (const path of ['..\\x', 'src\\..\\..\\x', 'src/..\\../x', '\\x', 'C:\\x', 'src\\..']) {
    expect(() => checkRelativePath(path), path).toThrow('is not in the workspace folder');
  }
  expect(checkRelativePath('src\\lib\\..\\a.ts')).toBe('src/a.ts');
});
