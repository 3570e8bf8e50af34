/*
 * Checks what becomes of a handler's failure on its way through `invokeHandler` and `unwrapReply`:
 * which message passes, which is masked, and which failures are reported.
 */
import { expect, test, vi } from 'vitest';
import { KernelError } from './errors';
import { invokeHandler, unwrapReply } from './replies';

const plainError = new TypeError('x is undefined');
const business = new KernelError('BUSINESS', 'The folder is gone.', { detail: 'ENOENT /home/ada/secret' });

// The last column is how often the failure is reported: once for each that ends with the code
// `INTERNAL`, whether masked or not.
test.each([
  ['a bug is masked and reported', plainError, 'INTERNAL', 'The operation failed.', 1],
  ['a thrown text is masked', 'no', 'INTERNAL', 'The operation failed.', 1],
  [
    'an internal failure with a sentence keeps it and is reported',
    new KernelError('INTERNAL', 'The new chat could not be read back.'),
    'INTERNAL',
    'The new chat could not be read back.',
    1,
  ],
  ['a sentence for the user passes', business, 'BUSINESS', 'The folder is gone.', 0],
])('%s', async (_name, thrown, code, message, reports) => {
  const onError = vi.fn();
  const reply = await invokeHandler(() => Promise.reject(thrown), 'x', null, null, onError);
  expect(reply).toEqual({ ok: false, error: { code, message } });
  expect(onError).toHaveBeenCalledTimes(reports);
  // The receiving side throws an error with the same message again.
  expect(() => unwrapReply(reply)).toThrow(message);
});

test('the detail of an error never leaves its process', async () => {
  const reply = await invokeHandler(() => Promise.reject(business), 'x', null, null);
  expect(business.detail).toContain('secret');
  // `Object.entries` and `JSON.stringify` go by enumerable properties, so `detail` may be read by
  // name but must not be one of those.
  expect(JSON.stringify([reply, Object.entries(business), business])).not.toContain('secret');
});

test('a channel without handler says so', async () => {
  const reply = await invokeHandler(undefined, 'x', null, null);
  expect(reply).toEqual({ ok: false, error: { code: 'NOT_FOUND', message: 'No handler for "x".' } });
});
