import { expect, test } from 'vitest';
import { fileProblemOf } from './fileProblem';

test.runIf(process.platform === 'linux')('whose disk quota is used up reads that, and no number', () => {
  // As Node.js has it from a write.
  const refused = Object.assign(new Error('Unknown system error -122'), { code: 'Unknown system error -122' });
  expect(fileProblemOf(refused)).toBe('Your disk quota is used up.');
});
