/*
 * Runs readNumber against the real field definitions to pin down range limits, rounding, whole
 * numbers, and the difference between blank text (undefined) and unusable text (null).
 */
import { expect, test } from 'vitest';
import { generalFields, readNumber, samplingFields } from './numberFields';

test.each([
  ['contextLength', '5000', 5000],
  ['contextLength', '100', null],
  ['temperature', '1.96', 2],
  ['temperature', '2.04', null],
  ['temperature', '0.123', 0.1],
  ['topK', '40.5', null],
  ['topP', ' ', undefined],
  ['topP', 'a lot', null],
])('%s reads %j as %j', (setting, text, expected) => {
  const field = [...generalFields, ...samplingFields].find((one) => one.setting === setting)!;
  expect(readNumber(field, text)).toBe(expected);
});
