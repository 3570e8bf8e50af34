/*
 * Checks that long message texts read the same before and after packing, with a decode as the sign
 * that packing took place.
 */
import { expect, it, vi } from 'vitest';
import { packTexts } from './packTexts';

const long = (text: string) => `${text} `.repeat(200);
const answer = () => [
  {
    info: { id: 'm' },
    parts: [
      { type: 'text', text: long('Zwölf 🦊 und ein halber \ud83e'), messageID: 'm' },
      { type: 'tool', state: { input: { oldString: long('old'), newString: long('new') }, output: long('done') } },
      { type: 'file', file: new File(['bytes'], 'a.png', { lastModified: 0 }) },
    ],
  },
];

it('texts that nobody has read for a while are packed, and read as they were', async () => {
  // Only `setTimeout` is faked: the real `setImmediate` lets pending work run between the
  // 30-second steps.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const unpack = vi.spyOn(TextDecoder.prototype, 'decode');
  const messages = packTexts(answer());
  for (let check = 0; check < 500 && unpack.mock.calls.length === 0; check++) {
    expect(messages).toEqual(answer());
    vi.advanceTimersByTime(30_000);
    await new Promise(setImmediate);
  }
  expect(unpack).toHaveBeenCalled();
  expect({ ...messages[0]?.parts[0] }).toEqual(answer()[0]?.parts[0]);
});
